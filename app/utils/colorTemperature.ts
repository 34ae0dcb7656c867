/*
 * Converts between a colour temperature and a pair of grey level and white channel. Both carry the
 * same share, the place of the temperature in its range: grey grows with it, white shrinks.
 */
import {brightnessOf, colorToRgb, rgbToColor} from './colors';
import {normalize} from './numbers';

// Colour temperatures in kelvin; the white channel runs from 0 (coldest) to 255 (warmest).

interface Range {
  minColorTemperature?: number;
  maxColorTemperature?: number;
}
const MIN = 2000;
const MAX = 12000;

function grey(channel: number): string {
  const level = Math.round(normalize(channel, 0, 255));
  return rgbToColor([level, level, level]);
}

export function colorTemperature2Rgbw({
  colorTemperature = 7000,
  minColorTemperature = MIN,
  maxColorTemperature = MAX,
}: Range & {colorTemperature?: number}): {rgb: string; w: number} {
  // For 7000 in 2000 to 12000 this is 0.5, which gives "#808080" and 127.
  const cold = (colorTemperature - minColorTemperature) / (maxColorTemperature - minColorTemperature);
  return {rgb: grey(cold * 255), w: Math.trunc((1 - cold) * 255)};
}

/**
 * The floor also catches temperatures above the range: 13000 gives a white of -25, and 0 here.
 */
export function colorTemperature2W({minW = 0, ...rest}: Range & {colorTemperature?: number; minW?: number}): number {
  return Math.max(minW, colorTemperature2Rgbw(rest).w);
}

export function rgbw2ColorTemperature({
  rgb = '#000000',
  w = 255,
  minColorTemperature = MIN,
  maxColorTemperature = MAX,
}: Range & {rgb?: string; w?: number}): number {
  // The mean of two estimates, from grey and from white. Rounding shows: "#808080" with 127 gives
  // 7019, not 7000.
  return (
    minColorTemperature +
    Math.trunc(((maxColorTemperature - minColorTemperature) * (brightnessOf(colorToRgb(rgb)) + 1 - w / 255)) / 2)
  );
}

export function w2ColorTemperature({
  w = 255,
  minColorTemperature = MIN,
  maxColorTemperature = MAX,
}: Range & {w?: number}): number {
  return minColorTemperature + Math.trunc((maxColorTemperature - minColorTemperature) * (1 - w / 255));
}

export const w2Rgb = ({w = 255}: {w?: number}) => grey(255 - w);
