/**
 * Types the way from RGBA pixels to a GIF: `quantize` picks a palette, `applyPalette` turns pixels
 * into indexes into it, `writeFrame` adds them as a frame, and after `finish` the file comes from
 * `bytes`.
 */
declare module 'gifenc' {
  type Palette = number[][];

  interface FrameOptions {
    palette?: Palette;
    /** ms */
    delay?: number;
    transparent?: boolean;
    transparentIndex?: number;
    /** bits of an index */
    colorDepth?: number;
  }

  export function GIFEncoder(): {
    writeFrame(index: Uint8Array, width: number, height: number, options?: FrameOptions): void;
    finish(): void;
    bytes(): Uint8Array<ArrayBuffer>;
  };
  export function quantize(
    rgba: Uint8Array | Uint8ClampedArray,
    maxColors: number,
    options?: {format?: 'rgba4444'; oneBitAlpha?: boolean},
  ): Palette;
  export function applyPalette(rgba: Uint8Array | Uint8ClampedArray, palette: Palette, format?: 'rgba4444'): Uint8Array;
}
