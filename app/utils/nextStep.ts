// Whoever presses something that cannot be carried out is told what has to be done first, and led there.

import {t} from '../configs/t';
import {alerts} from '../platform/alerts';
import {permissions} from '../platform/permissions';
import {missingPermission} from './bluetoothPermissions';
import {inFront} from './inFront';
import {say} from './say';

interface Step {
  /** as the page is called that it leads to */
  label: string;
  go(): void;
}

let isOpen = false;

/** One question at a time: several presses may fail for one reason. */
export function offerStep(why: string, {label, go}: Step): void {
  if (isOpen) return;
  isOpen = true;
  const answer = (text: string, act?: () => void) => ({
    text,
    onPress: () => {
      isOpen = false;
      act?.();
    },
  });
  alerts.alert(t('Remind'), why, [answer(t('Cancel')), answer(label, go)]);
}

/** No lamp near by was reached. Where the user has forbidden Bluetooth, or the phone has taken that back, he can change it. */
export async function offerPermission(): Promise<void> {
  const missing = await missingPermission().catch(() => undefined);
  if (!missing) return;
  inFront.when(() => offerStep(t(missing), {label: t('Setting'), go: () => void permissions.openSettings()}));
}

/** The phone is in no mesh, which the press needs. */
export function sayNotConnected(): void {
  say('NotConnect');
  void offerPermission();
}
