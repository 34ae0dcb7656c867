export type Rgb = [r: number, g: number, b: number];

/** Hue in degrees, saturation and value from 0 to 1; gives 0 to 255 each. */
export function hsv2Rgb(hue: number, saturation: number, value: number): Rgb {
  const component = (sextant: number) => {
    const k = (((sextant + hue / 60) % 6) + 6) % 6;
    return Math.round(255 * value * (1 - saturation * Math.max(0, Math.min(k, 4 - k, 1))));
  };
  return [component(5), component(3), component(1)];
}
