/** Pixels with four bytes each (red, green, blue, alpha), row after row from the top. */
export interface Pixels {
  width: number;
  height: number;
  data: Uint8ClampedArray;
}

/** The part of a browser's 2D canvas with which texts are drawn into pixels. Places may be fractions, pixels are whole. */
export interface DrawingContext {
  /** Letters of pixels are never smoothed. */
  imageSmoothingEnabled: boolean;
  /** size and name, as "32px motion_text" */
  font: string;
  /** CSS colours */
  fillStyle: string;
  shadowColor: string;
  shadowOffsetX: number;
  shadowOffsetY: number;
  textAlign: 'left' | 'center';
  clearRect(x: number, y: number, width: number, height: number): void;
  /** `y` is where the letters stand. */
  fillText(text: string, x: number, y: number): void;
  measureText(text: string): {width: number; actualBoundingBoxAscent: number; actualBoundingBoxDescent: number};
  /** transparent outside the canvas */
  getImageData(x: number, y: number, width: number, height: number): Pixels;
  putImageData(pixels: Pixels, x: number, y: number): void;
}

/** Letters of one form: their codes from first to last, and 16 rows of bits for each, one after the other in Base64. */
export interface Glyphs {
  ranges: number[][];
  rows: string;
}

export interface PixelFont {
  /** 8 pixels wide */
  narrow: Glyphs;
  /** 16 pixels wide */
  wide: Glyphs;
  /** over or under the letter before them, which ends so many pixels to the right of their first column */
  marks: Glyphs & {lefts: number[]};
}

export interface Canvas {
  create(width: number, height: number): DrawingContext;
  registerFont(font: PixelFont, name: string): void;
  fontNames(): string[];
  /** Red, green and blue of a CSS colour; black for a text that is none. */
  colorOf(color: string): [r: number, g: number, b: number];
}
