// Shows what the light strings show, beside the app where the window has room for both.

import type {Building} from './building/building';
import type {Device} from './building/device';
import {looksOf, ROW, rowHeight} from './building/looks';

const ROOM_FROM = 700;
const WIDTH = 260;
const FRAME_MS = 100;
const GAP = 2;
/** pixels of a bulb */
const BULB = 8;

/** Strings of a cascade hang together, the others below each other. */
function placesOf(strings: readonly Device[]) {
  const cascaded = strings.filter(({string}) => string?.cascade);
  const placed = cascaded.map((device) => {
    const {nodeX = 0, nodeY = 0} = device.string?.cascade ?? {};
    return {device, x: nodeX, y: nodeY};
  });
  // The others start below the lowest string of the cascade, or at 0 where there is none.
  let next = placed.reduce((end, {y}) => Math.max(end, y + ROW + GAP), 0);
  for (const device of strings.filter(({string}) => !string?.cascade)) {
    placed.push({device, x: 0, y: next});
    next += ROW + GAP;
  }
  // Without strings the width would be -Infinity; the caller returns before that can happen.
  return {placed, width: Math.max(...placed.map(({x}) => x + ROW)), height: next};
}

export function showStrings({state}: Building): void {
  // Picked once: a device that gets its string later is not drawn.
  const strings = state.devices.filter(({string}) => string);
  if (!strings.length || innerWidth < ROOM_FROM) return;
  const canvas = document.createElement('canvas');
  const context = canvas.getContext('2d');
  if (!context) return;
  canvas.style.cssText = `position:fixed;top:0;right:0;width:${WIDTH}px;background:#222`;
  document.body.append(canvas);
  document.body.style.paddingRight = `${WIDTH}px`;

  setInterval(() => {
    // Places are worked out anew for each frame, so a changed cascade shows at once.
    const {placed, width, height} = placesOf(strings);
    // Setting the size also clears a canvas, even when the size stays the same, so no old bulbs
    // remain.
    Object.assign(canvas, {width: width * BULB, height: height * BULB});
    for (const {device, x, y} of placed) {
      const rise = device.string ? rowHeight(device.string) : 1;
      for (const [bulb, rgb] of looksOf(device, Date.now()).entries()) {
        context.fillStyle = `rgb(${rgb})`;
        // Bulbs fill rows of ROW: number ROW is the first of the second row.
        const top = y + Math.floor(bulb / ROW) * rise;
        // One pixel less each way leaves a dark line between bulbs.
        context.fillRect((x + (bulb % ROW)) * BULB, top * BULB, BULB - 1, rise * BULB - 1);
      }
    }
  }, FRAME_MS);
}
