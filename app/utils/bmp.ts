import type {ImageRecord} from './imageData';

const HEADERS = 54;

/** A BMP file of 16 or 24 bits a pixel; the bytes of a pixel come as alpha, blue, green, red. */
export function encodeBmp({data, width, height}: ImageRecord, bitPP: 16 | 24 = 24): Uint8Array {
  const pixel = bitPP / 8;
  const rowLength = Math.ceil((width * pixel) / 4) * 4;
  const file = new Uint8Array(HEADERS + rowLength * height);
  const view = new DataView(file.buffer);
  const put32 = (offset: number, value: number) => view.setUint32(offset, value, true);
  file.set([0x42, 0x4d]); // "BM"
  put32(2, file.length);
  put32(10, HEADERS);
  put32(14, HEADERS - 14);
  put32(18, width);
  put32(22, height);
  view.setUint16(26, 1, true);
  view.setUint16(28, bitPP, true);
  put32(34, rowLength * height);

  for (let row = 0; row < height; row++) {
    // The lowest row comes first.
    let to = HEADERS + (height - 1 - row) * rowLength;
    for (let column = 0; column < width; column++, to += pixel) {
      const from = (row * width + column) * 4;
      const [blue, green, red] = [data[from + 1], data[from + 2], data[from + 3]];
      if (bitPP === 24) file.set([blue, green, red], to);
      else view.setUint16(to, ((red >> 3) << 10) | ((green >> 3) << 5) | (blue >> 3), true);
    }
  }
  return file;
}
