import {normalize} from './numbers';

interface Point {
  x: number;
  y: number;
}

const EQUATORIAL_RADIUS_M = 6378137;
const FLATTENING = 1 / 298.257;

/** Metres between two places, given in degrees, along the ellipsoid. */
export function getFlatternDistance(lat1: number, lng1: number, lat2: number, lng2: number): number {
  if (lat1 === lat2 && lng1 === lng2) return 0;
  const halfAngle = (degrees: number) => (degrees * Math.PI) / 360;
  const sg = Math.sin(halfAngle(lat1 - lat2)) ** 2;
  const sl = Math.sin(halfAngle(lng1 - lng2)) ** 2;
  const sf = Math.sin(halfAngle(lat1 + lat2)) ** 2;
  const s = sg * (1 - sl) + (1 - sf) * sl;
  const c = (1 - sg) * (1 - sl) + sf * sl;
  const w = Math.atan(Math.sqrt(s / c));
  const r = Math.sqrt(s * c) / w;
  const h1 = (3 * r - 1) / (2 * c);
  const h2 = (3 * r + 1) / (2 * s);
  return 2 * w * EQUATORIAL_RADIUS_M * (1 + FLATTENING * (h1 * sf * (1 - sg) - h2 * (1 - sf) * sg));
}

/** Where the segments ab and cd cross; touching and collinear ones do not. */
export function segmentsIntr(a: Point, b: Point, c: Point, d: Point): Point | false {
  const abc = (a.x - c.x) * (b.y - c.y) - (a.y - c.y) * (b.x - c.x);
  const abd = (a.x - d.x) * (b.y - d.y) - (a.y - d.y) * (b.x - d.x);
  if (abc * abd >= 0) return false;
  const cda = (c.x - a.x) * (d.y - a.y) - (c.y - a.y) * (d.x - a.x);
  const cdb = cda + abc - abd;
  if (cda * cdb >= 0) return false;
  const t = cda / (abd - abc);
  return {x: a.x + t * (b.x - a.x), y: a.y + t * (b.y - a.y)};
}

/** Degrees, 0..180, between the directions p1 to p2 and p3 to p4. */
export function calculateIntersectionAngle(p1: Point, p2: Point, p3: Point, p4: Point): number {
  const [ux, uy, vx, vy] = [p2.x - p1.x, p2.y - p1.y, p4.x - p3.x, p4.y - p3.y];
  const cosine = (ux * vx + uy * vy) / (Math.hypot(ux, uy) * Math.hypot(vx, vy));
  // Rounding can carry parallel directions just past 1.
  return (Math.acos(normalize(cosine, -1, 1)) * 180) / Math.PI;
}
