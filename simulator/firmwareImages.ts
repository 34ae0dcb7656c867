// Firmware as the stand-in store offers it and the simulated devices take it: the first line says what it is.

interface ImageHead {
  type: string;
  version: string;
  /** An image that holds only what changed since this version. */
  from?: string;
}

const SIZE = 80_000;
const DELTA_SIZE = 24_000;

export function makeImage({type, version, from}: ImageHead): Uint8Array {
  const size = from ? DELTA_SIZE : SIZE;
  const head = new TextEncoder().encode(`${[type, version, size, from].filter(Boolean).join(' ')}\n`);
  return Uint8Array.from({length: size}, (_, place) => head[place] ?? (place * 31) & 0xff);
}

/** Nothing for a file that is no image, or not all of one. */
export function headOf(image: Uint8Array): ImageHead | undefined {
  const end = image.indexOf(10);
  const [type, version, size, from] = new TextDecoder().decode(image.subarray(0, Math.max(0, end))).split(' ');
  return image.length === Number(size) ? {type, version, from} : undefined;
}

/** By their keys in the store: full images, and one that leads from a version to the next. */
const offered: [string, ImageHead][] = [
  ['bld/PROXY_V0.2.0.4.bin', {type: 'LIGHT_PROXY', version: '0.2.0.4'}],
  ['bld/PROXY_V0.2.1.0.bin', {type: 'LIGHT_PROXY', version: '0.2.1.0'}],
  ['bld/PROXY_V0.2.3.0.bin', {type: 'LIGHT_PROXY', version: '0.2.3.0'}],
  ['bld/diff/V0.2.1.0-V0.2.3.0.bin', {type: 'LIGHT_PROXY', version: '0.2.3.0', from: '0.2.1.0'}],
  ['xelv_ota/unsign/LIGHT_BASE/BASE_V0.2.3.0.bin', {type: 'LIGHT_BASE', version: '0.2.3.0'}],
  ['xelv_ota/sign/FLEX_BASE/FLEX_V0.2.9.1_SIGN.bin', {type: 'FLEX_BASE', version: '0.2.9.1'}],
  ['xelv_ota/sign/FLEX_BASE/FLEX_V0.3.0.0_SIGN.bin', {type: 'FLEX_BASE', version: '0.3.0.0'}],
  ['xelv/GW_MAIN/GW_V0.1.6.0.bin', {type: 'GW_MAIN', version: '0.1.6.0'}],
];

export const offeredImages: ReadonlyMap<string, ImageHead> = new Map(offered);
