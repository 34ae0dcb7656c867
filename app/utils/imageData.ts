/** Four bytes a pixel (red, green, blue, alpha), row after row from the top. */
export interface ImageRecord {
  data: Uint8Array | Uint8ClampedArray | number[];
  width: number;
  height: number;
}

function remap(image: ImageRecord, width: number, height: number, target: (row: number, column: number) => number) {
  const data = new Uint8ClampedArray(width * height * 4);
  for (let row = 0, from = 0; row < image.height; row++) {
    for (let column = 0; column < image.width; column++, from += 4) {
      const to = target(row, column) * 4;
      for (let channel = 0; channel < 4; channel++) data[to + channel] = image.data[from + channel];
    }
  }
  return {data, width, height};
}

/** Clockwise. */
export function rotateImageData90(image: ImageRecord) {
  const {width, height} = image;
  return remap(image, height, width, (row, column) => column * height + height - 1 - row);
}

export function rotateImageData180(image: ImageRecord) {
  const {width, height} = image;
  return remap(image, width, height, (row, column) => (height - 1 - row) * width + width - 1 - column);
}

/** Counter-clockwise. */
export function rotateImageData270(image: ImageRecord) {
  const {width, height} = image;
  return remap(image, height, width, (row, column) => (width - 1 - column) * height + row);
}

/** In place, to alpha, blue, green, red: the order that the BMP encoder takes. */
export function imageDataSwapChannels<T extends ImageRecord>(image: T): T {
  const {data} = image;
  for (let i = 0; i + 3 < data.length; i += 4) {
    [data[i], data[i + 1], data[i + 2], data[i + 3]] = [data[i + 3], data[i + 2], data[i + 1], data[i]];
  }
  return image;
}

const IMAGE_MODES: Record<string, 'contain' | 'cover' | 'stretch' | 'center'> = {
  比例拉伸: 'contain',
  截取: 'cover',
  拉伸: 'stretch',
  原图: 'center',
};
export const getImageMode = (label: string) => IMAGE_MODES[label] ?? 'contain';
