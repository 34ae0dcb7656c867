import {PerspectiveCamera, Vector3} from 'three';
import type {NodesLocationMap} from '../../../store/device/state';
import {normalize} from '../../../utils/numbers';

/** Angles from the zenith, radians: the camera neither turns over nor goes below the ground. */
const HIGHEST = 0.05;
const LOWEST = 1.5;
const NEAREST = 4;
const FARTHEST = 60;
const FIELD_OF_VIEW = 40;
/** A narrow window wants more distance to hold the floor. */
const WIDE_ENOUGH = 1.2;

/** Goes around a point and always looks at it. */
export function createOrbit({alpha, beta, radius, target}: NodesLocationMap['orbitControls']) {
  const camera = new PerspectiveCamera(FIELD_OF_VIEW, 1, 0.1, 2000);
  const middle = new Vector3(target.x, target.y, target.z);
  // A radius below 0 is the same place, named from the other side.
  const isOpposite = radius < 0;
  let around = isOpposite ? alpha + Math.PI : alpha;
  let down = normalize(isOpposite ? Math.PI - beta : beta, HIGHEST, LOWEST);
  let distance = normalize(Math.abs(radius), NEAREST, FARTHEST);

  function place(): void {
    const away = distance * Math.max(1, WIDE_ENOUGH / camera.aspect);
    const across = Math.sin(down) * away;
    camera.position.set(Math.cos(around) * across, Math.cos(down) * away, Math.sin(around) * across).add(middle);
    camera.lookAt(middle);
    camera.updateMatrixWorld();
  }

  return {
    camera,
    place,
    turn(byAround: number, byDown: number): void {
      around += byAround;
      down = normalize(down + byDown, HIGHEST, LOWEST);
    },
    zoom(factor: number): void {
      distance = normalize(distance / factor, NEAREST, FARTHEST);
    },
  };
}
