import type {Rgb} from '../../utils/colors';
import type {sigConstants} from './constants';

type Guarded = {r: number; g: number; b: number; scene?: number};

/** shows pure blue as it is */
const SCENE_WITH_TRUE_BLUE = 45;
const MAX_LIFTED_BLUE = 122;

/** Keeps green from drowning the others, and lifts pure blue, which the bulbs show too dark. */
export function ledFilterBurnGreen({r, g, b, scene}: Guarded, greenMax = 255): Omit<Guarded, 'scene'> {
  if (g > greenMax) {
    return {r: Math.trunc((r * greenMax) / g), g: greenMax, b: Math.trunc((b * greenMax) / g)};
  }
  if (r === 0 && g === 0 && scene !== SCENE_WITH_TRUE_BLUE) return {r, g, b: Math.min(2 * b, MAX_LIFTED_BLUE)};
  return {r, g, b};
}

/** What the bulbs have to be told so that they show the colour. */
export function toBulbColor(
  {gamma, whiteBalance, LED_GREEN_MAX}: Pick<typeof sigConstants, 'gamma' | 'whiteBalance' | 'LED_GREEN_MAX'>,
  [red, green, blue]: Rgb,
  scene?: number,
): Rgb {
  const {r, g, b} = ledFilterBurnGreen(
    {
      r: Math.trunc(gamma[red] * whiteBalance.r),
      g: Math.trunc(gamma[green] * whiteBalance.g),
      b: Math.trunc(gamma[blue] * whiteBalance.b),
      scene,
    },
    LED_GREEN_MAX,
  );
  return [r, g, b];
}
