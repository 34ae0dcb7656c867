/*
 * Keeps pixel fonts by name and turns text into lit rectangles and measures. `fontOf` reads the
 * style and looks up each letter; a letter not yet known is found by `placeIn` and unpacked by
 * `decode`. Glyphs are kept in unscaled pixels of a 16-row cell, so all sizes share them, and the
 * scale is applied only on the way out.
 */
import type {Glyphs, PixelFont} from './types';

const ROWS = 16;
const BASELINE = 14;
const UNKNOWN = 0x25a1;

interface Glyph {
  advance: number;
  top: number;
  bottom: number;
  /** lit pixels of a row that lie side by side: row, first column, end */
  runs: [row: number, from: number, to: number][];
}

const fonts = new Map<string, PixelFont>();
/**
 * Keyed by the font object, so another font registered under the same name does not get the old
 * glyphs.
 */
const drawn = new Map<PixelFont, Map<number, Glyph | undefined>>();

export const registerFont = (font: PixelFont, name: string): void => void fonts.set(name, font);
export const fontNames = () => [...fonts.keys()];

/** Only the letters that are needed are ever decoded. */
function rowsAt({rows}: Glyphs, place: number, bytes: number): number[] {
  const start = place * ROWS * bytes;
  const end = start + ROWS * bytes;
  // Base64 packs 3 bytes into 4 characters, so the cut has to begin at a whole group. Place 1 with
  // one byte a row needs bytes 16 to 31: group 5 begins at byte 15, characters 20 to 43 are
  // decoded, and the first row is at 1.
  const firstGroup = Math.floor(start / 3);
  const binary = atob(rows.slice(firstGroup * 4, Math.ceil(end / 3) * 4));
  return Array.from({length: ROWS}, (_, row) => {
    const at = start - firstGroup * 3 + row * bytes;
    return bytes === 1 ? binary.charCodeAt(at) : binary.charCodeAt(at) * 256 + binary.charCodeAt(at + 1);
  });
}

/**
 * Glyphs are stored in the order of the ranges. With 32–126 and 160–255, code 161 gives 95 + 1 =
 * 96; a code in no range gives -1.
 */
function placeIn({ranges}: Glyphs, code: number): number {
  let before = 0;
  for (const [first, last] of ranges) {
    if (code >= first && code <= last) return before + code - first;
    before += last - first + 1;
  }
  return -1;
}

function decode(font: PixelFont, code: number): Glyph | undefined {
  const kind = (['narrow', 'wide', 'marks'] as const).find((each) => placeIn(font[each], code) >= 0);
  if (!kind) return undefined;
  const place = placeIn(font[kind], code);
  const width = kind === 'wide' ? 16 : 8;
  // A mark has no advance: it is drawn from where the letter before it ended, shifted by this, and
  // the next letter begins at the same place.
  const left = kind === 'marks' ? font.marks.lefts[place] : 0;
  const runs = rowsAt(font[kind], place, width / 8).flatMap((bits, row) => {
    const found: Glyph['runs'] = [];
    for (let column = 0; column < width; column++) {
      // The highest bit is the leftmost column: 01100000 gives one run from 1 to 3, the end not
      // included.
      if (!(bits & (1 << (width - 1 - column)))) continue;
      const last = found.at(-1);
      if (last?.[2] === left + column) last[2]++;
      else found.push([row, left + column, left + column + 1]);
    }
    return found;
  });
  return {
    advance: kind === 'marks' ? 0 : width,
    top: runs[0]?.[0] ?? BASELINE,
    bottom: (runs.at(-1)?.[0] ?? BASELINE - 1) + 1,
    runs,
  };
}

function glyphOf(font: PixelFont, code: number): Glyph | undefined {
  const known = drawn.get(font) ?? new Map<number, Glyph | undefined>();
  drawn.set(font, known);
  // Asks `has`, since a code the font lacks is kept as undefined and need not be searched again.
  if (!known.has(code)) known.set(code, decode(font, code));
  return known.get(code);
}

/** A font at a size: "32px motion_text". */
export function fontOf(style: string) {
  const [, px, name] = /^([\d.]+)px (.+)$/.exec(style) ?? [];
  const font = fonts.get(name);
  if (!font) throw new Error(`There is no font "${style}".`);
  const scale = Number(px) / ROWS;
  // Goes by code points, so a surrogate pair is one letter. One that the font lacks is shown as
  // `UNKNOWN`, or left out if that is lacking too.
  const glyphs = (text: string) =>
    Array.from(text).flatMap((letter) => glyphOf(font, letter.codePointAt(0) ?? 0) ?? glyphOf(font, UNKNOWN) ?? []);
  return {
    measure(text: string) {
      const all = glyphs(text);
      // Letters without lit pixels, such as a space, add width but no height.
      const inked = all.filter(({runs}) => runs.length);
      return {
        width: all.reduce((sum, {advance}) => sum + advance, 0) * scale,
        ascent: inked.reduce((most, {top}) => Math.max(most, BASELINE - top), 0) * scale,
        descent: inked.reduce((most, {bottom}) => Math.max(most, bottom - BASELINE), 0) * scale,
      };
    },
    /** Gives the lit rectangles; the text begins at 0 and stands on 0. */
    eachRun(text: string, draw: (left: number, top: number, right: number, bottom: number) => void) {
      let x = 0;
      for (const {advance, runs} of glyphs(text)) {
        for (const [row, from, to] of runs) {
          const top = row - BASELINE;
          draw((x + from) * scale, top * scale, (x + to) * scale, (top + 1) * scale);
        }
        x += advance;
      }
    },
  };
}
