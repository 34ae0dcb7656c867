import {toasts} from '../platform/toasts';
import type {BannerToast} from '../platform/toasts/types';

type CountDown = ReturnType<typeof setInterval>;

export interface CountDownLook {
  toast?: (toast: BannerToast) => void;
  /** "seconds" in the current language */
  secLocale?: string;
}

/** Shows the seconds that are left, also below zero, until it is stopped. */
export function startCountDown({
  totalSec = 15,
  toast = toasts.banner,
  secLocale = 's',
}: CountDownLook & {totalSec?: number} = {}): CountDown {
  let left = totalSec;
  return setInterval(() => {
    left--;
    toast({text: `${left}${secLocale}`, position: 'top', backgroundColor: '#666666'});
  }, 1000);
}

export const stopCountDown = ({intervalId}: {intervalId?: CountDown}) => clearInterval(intervalId);
