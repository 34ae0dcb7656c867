import {Keyboard, Linking, PixelRatio} from 'react-native';
import {LOG} from './log';

export const dismissKeyBoard = () => Keyboard.dismiss();

/** Opens an address outside the app. */
export async function link(address: string): Promise<void> {
  try {
    if (await Linking.canOpenURL(address)) await Linking.openURL(address);
  } catch (error) {
    LOG.extend('UTILS').error('An error occurred', error);
  }
}

/** A size of the design, which is `baseSize` wide, on this screen. */
export function normalizePixel({
  size,
  screenWidth,
  baseSize = 375,
}: {
  size: number;
  screenWidth: number;
  baseSize?: number;
}): number {
  return Math.round(PixelRatio.roundToNearestPixel((size * screenWidth) / baseSize)) / PixelRatio.get();
}
