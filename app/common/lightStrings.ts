// How a light string tells its bulbs: what it advertises, and what the product ids of the earliest firmware meant.

import {is2dProduct} from './lightStringCategories';
import type {NodeParticular} from './records';

export const lm2fwLength = ({fw_length_lsb, fw_length_msb}: {fw_length_lsb: number; fw_length_msb: number}) =>
  fw_length_lsb + 256 * fw_length_msb;

const FIRMWARE_WITHOUT_ATTRIBUTES = 3;

/** The attributes in the advertised bytes; undefined for old firmware, which sends none. */
export function parseParticularBtsigChipLightString({
  rsvUser,
}: {
  rsvUser?: ArrayLike<number> | null;
}): NodeParticular | undefined {
  if (!rsvUser || rsvUser.length < 11 || rsvUser[2] === FIRMWARE_WITHOUT_ATTRIBUTES) return undefined;
  const {2: n, 3: t, 4: bulb, 6: percent, 7: lsb, 8: msb, 9: s, 10: h} = rsvUser;
  const is2d = is2dProduct({p: {t}});
  const x = is2d ? lsb : lm2fwLength({fw_length_lsb: lsb, fw_length_msb: msb});
  const y = is2d ? msb : 1;
  const p = percent < 50 || percent > 100 ? 80 : percent;
  return {n, t, u: bulb >> 5, o: bulb & 0x1f, f: 360, p, x, y, l: x * y, s, h};
}

const NEWER_PRODUCT_ID = 0x8000;

export const productId2BulbsNumber = (pid: number) => (pid & 0xff) * (pid & NEWER_PRODUCT_ID ? 1 : 5);
export const productId2BulbAddrBitsLength = (pid: number) => (pid & NEWER_PRODUCT_ID ? 8 : 9);
export const productId2BulbColorBitsLength = (pid: number) => (((pid >> 13) & 3) === 2 ? 32 : 24);

const RGBW = 2;
export const colorType2BulbColorBitsLength = (colorType: number | undefined) => (colorType === RGBW ? 32 : 24);
export const bulbColorBitsLength2ColorType = (bits: number) => (bits === 32 ? RGBW : 1);

/** Time that the data of one bulb takes on the string. */
export const calcUsPerBulb = ({
  bulbAddrBitsLength,
  bulbColorBitsLength,
}: {
  bulbAddrBitsLength?: number;
  bulbColorBitsLength?: number;
}) => (bulbAddrBitsLength && bulbColorBitsLength ? 40 + 10 * (bulbAddrBitsLength + bulbColorBitsLength) : 450);
