import {nfc} from '../platform/nfc';
import type {NfcTag} from '../platform/nfc/types';
import {LOG} from './log';
import {sleepMs} from './timing';

// The memory of a device's tag is shared with its firmware; registers of the tag say whose turn it is.

const log = LOG.extend('UTILS');

/** bit 0 is set while the firmware uses the memory */
const BUSY_REGISTER = 0xa2;
const WRITTEN_REGISTER = 0xe9;
const PHONE_HAS_WRITTEN = 0x10;

/** Whether the phone may write now. Waits a little for the firmware to finish. */
export async function isNfcRwReadyForPhone(tag: NfcTag): Promise<boolean> {
  try {
    for (let reads = 0; reads < 3; reads++) {
      const [state] = await nfc.readRegister(tag, BUSY_REGISTER);
      if (state !== undefined && !(state & 1)) return await nfc.select(tag);
      await sleepMs(100);
    }
  } catch (error) {
    log.error('The tag could not be asked:', error);
  }
  return false;
}

/** Tells the firmware that the phone has written. */
export async function setNfcWritedIrqForFw(tag: NfcTag): Promise<boolean> {
  try {
    await nfc.writeRegister(tag, WRITTEN_REGISTER, Uint8Array.of(PHONE_HAS_WRITTEN));
    return true;
  } catch (error) {
    log.error('The tag could not be told:', error);
    return false;
  }
}
