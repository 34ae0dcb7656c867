// Colours are texts of "#" and six hex digits, written in lower case. Brightness is the value of HSV, 0..1.

export type Rgb = [r: number, g: number, b: number];

/** `rgb` is a 24-bit number. */
export const numberToRgb = (rgb: number): Rgb => [(rgb >> 16) & 0xff, (rgb >> 8) & 0xff, rgb & 0xff];
export const rgbToNumber = ([r, g, b]: Rgb): number => r * 0x10000 + g * 0x100 + b;

export const colorToRgb = (color: string): Rgb => numberToRgb(Number.parseInt(color.slice(1), 16));
export const rgbToColor = (rgb: Rgb): string => `#${rgbToNumber(rgb).toString(16).padStart(6, '0')}`;

export const brightnessOf = (rgb: Rgb): number => Math.max(...rgb) / 255;

/** Keeps hue and saturation. Black has neither and becomes grey. */
export function withBrightness(rgb: Rgb, brightness: number): Rgb {
  const most = Math.max(...rgb);
  return rgb.map((channel) => Math.round((most ? channel / most : 1) * brightness * 255)) as Rgb;
}

export const colorWithBrightness = (color: string, brightness: number): string =>
  rgbToColor(withBrightness(colorToRgb(color), brightness));

/** `hsv` as a picker gives it: degrees, then two fractions. Gives whole degrees and percent, and 29 for 0.29. */
export const wholeHsv = ({h, s, v}: {h: number; s: number; v: number}) => {
  const percent = (fraction: number) => Math.trunc(Number((fraction * 100).toFixed(6)));
  return {hue: Math.trunc(h), saturation: percent(s), value: percent(v)};
};

/** Hue in degrees, saturation and value from 0 to 1; gives 0 to 255 each. */
export function hsv2Rgb(hue: number, saturation: number, value: number): Rgb {
  const component = (sextant: number) => {
    const k = (((sextant + hue / 60) % 6) + 6) % 6;
    return Math.round(255 * value * (1 - saturation * Math.max(0, Math.min(k, 4 - k, 1))));
  };
  return [component(5), component(3), component(1)];
}
