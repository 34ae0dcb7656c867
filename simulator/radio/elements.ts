import type {Device} from '../building/device';
import {compositionOf} from '../building/identity';
import {readLittle} from './bytes';

const HEAD = 10;

/** Model ids of each element, from composition data; those of vendors have the company in their low half. */
export function readElements(composition: ArrayLike<number>): number[][] {
  const elements: number[][] = [];
  for (let at = HEAD; at < composition.length; ) {
    const [standard, vendor] = [composition[at + 2], composition[at + 3]];
    const ids = (count: number, size: number, start: number) =>
      Array.from({length: count}, (_, index) => readLittle(composition, start + index * size, size));
    const vendorStart = at + 4 + standard * 2;
    elements.push([...ids(standard, 2, at + 4), ...ids(vendor, 4, vendorStart)]);
    at = vendorStart + vendor * 4;
  }
  return elements;
}

export const elementsOf = (device: Device) => readElements(compositionOf(device));
