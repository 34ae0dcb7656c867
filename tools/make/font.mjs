// Writes the font of moving texts, app/effects/text/font.json: the letters of all languages of the app in pixels, 16 rows
// each. They come from Unifont, whose outlines are made of such pixels. Run it when the app learns a language:
//
//     node tools/make/font.mjs

import {readFileSync, writeFileSync} from 'node:fs';
import {parse} from 'opentype.js/dist/opentype.mjs';

const ROWS = 16;
const BASELINE = 14;

const wanted = [
  [0x20, 0x7e], // Latin
  [0xa0, 0x24f],
  [0x300, 0x36f], // accents
  [0x370, 0x52f], // Greek and Cyrillic
  [0xe01, 0xe5b], // Thai
  [0x1e00, 0x1eff],
  [0x2010, 0x2027], // punctuation, money, arrows, symbols
  [0x2030, 0x205e],
  [0x20a0, 0x20bf],
  [0x2100, 0x214f],
  [0x2190, 0x21ff],
  [0x2500, 0x27bf],
  [0x3000, 0x30ff], // Chinese punctuation and Japanese syllables
  [0x4e00, 0x9fff], // Chinese
  [0xff01, 0xff60],
];

const source = new URL('../../node_modules/@fontsource/unifont/files/unifont-latin-400-normal.woff', import.meta.url);
const file = readFileSync(source);
const font = parse(file.buffer.slice(file.byteOffset, file.byteOffset + file.length));
const PIXEL = font.unitsPerEm / ROWS;

/** The upright edges of a glyph, with the way that they run; the others bound no row. */
function edgesOf(glyph) {
  const edges = [];
  let start;
  let at;
  const lineTo = ({x, y}) => {
    if (y !== at.y) edges.push({x, low: Math.min(y, at.y), high: Math.max(y, at.y), way: Math.sign(y - at.y)});
    at = {x, y};
  };
  for (const command of glyph.path.commands) {
    if (command.type === 'M') {
      if (at) lineTo(start);
      start = command;
      at = command;
    } else lineTo(command.type === 'Z' ? start : command);
  }
  if (at) lineTo(start);
  return edges;
}

function rowsOf(glyph, left, width) {
  const edges = edgesOf(glyph);
  return Array.from({length: ROWS}, (_, row) => {
    const y = (BASELINE - row - 0.5) * PIXEL;
    const crossed = edges.filter(({low, high}) => low < y && y < high);
    let bits = 0;
    for (let column = 0; column < width; column++) {
      const x = (left + column + 0.5) * PIXEL;
      const winding = crossed.reduce((sum, edge) => sum + (edge.x < x ? edge.way : 0), 0);
      bits = bits * 2 + (winding ? 1 : 0);
    }
    return width > 8 ? [bits >> 8, bits & 255] : [bits];
  }).flat();
}

/** `marks` stand over or under the letter before them, so many pixels to the left. */
const kinds = {
  narrow: {width: 8, ranges: [], rows: []},
  wide: {width: 16, ranges: [], rows: []},
  marks: {width: 8, ranges: [], rows: [], lefts: []},
};

for (const [first, last] of wanted) {
  for (let code = first; code <= last; code++) {
    const glyph = font.charToGlyph(String.fromCharCode(code));
    if (!glyph.index) continue;
    const advance = Math.round(glyph.advanceWidth / PIXEL);
    const left = advance ? 0 : Math.floor(glyph.getMetrics().xMin / PIXEL);
    const kind = advance > 8 ? kinds.wide : advance ? kinds.narrow : kinds.marks;
    const range = kind.ranges.at(-1);
    if (range?.[1] === code - 1) range[1] = code;
    else kind.ranges.push([code, code]);
    kind.rows.push(...rowsOf(glyph, left, kind.width));
    kind.lefts?.push(left);
  }
}

const licence = readFileSync(new URL('../../node_modules/@fontsource/unifont/LICENSE', import.meta.url), 'utf8');
const made = Object.fromEntries(
  Object.entries(kinds).map(([name, {ranges, rows, lefts}]) => [
    name,
    {ranges, lefts, rows: Buffer.from(rows).toString('base64')},
  ]),
);
const target = new URL('../../app/effects/text/font.json', import.meta.url);
writeFileSync(target, `${JSON.stringify({licence, ...made})}\n`);
