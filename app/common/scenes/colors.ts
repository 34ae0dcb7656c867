/**
 * Holds the starting colours with their white levels, and the RGB values of the colour numbers 1
 * to 7. The first two lists pair by position, so they must stay equally long.
 */
export const rainbowColors = ['#ff0000', '#ff1998', '#ffff00', '#00ff00', '#0000ff', '#8914ff'];
/** white level of each rainbow colour */
export const defaultWhites = [0, 0, 0, 0, 0, 255];

type ColorIds = Readonly<Record<number, readonly [r: number, g: number, b: number]>>;
/**
 * The numbers add up like bits, with 1 red, 2 green and 4 blue: 5 is red and blue at 127 each.
 */
const colorIds: ColorIds = {
  1: [255, 0, 0],
  2: [0, 255, 0],
  3: [127, 127, 0],
  4: [0, 0, 255],
  5: [127, 0, 127],
  6: [0, 127, 127],
  7: [255, 255, 255],
};
export const colorIdsRGB = colorIds;
export const colorIdsRYB = colorIds;
export const colorIdsRBY = colorIds;
/** which of the three tables is in use */
export const color3 = 'rby';

export const colorCoolWarm = '#fff4e5';
export const pixelShapeInitialSize = {width: 20, height: 20};
export const pixelShapeDefaultsPalette = [
  {color: '#ff0000'},
  {color: '#ff7f00'},
  {color: '#ffff00'},
  {color: '#00ff00'},
  {color: '#00ffff'},
  {color: '#0000ff'},
  {color: '#b300ff'},
];
