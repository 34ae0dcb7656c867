// Writes onto the tag of a finished device which one it is: its code is scanned first, then the device is tapped.

import {t} from '../../../configs/t';
import {alerts} from '../../../platform/alerts';
import {nfc} from '../../../platform/nfc';
import type {NfcTag} from '../../../platform/nfc/types';
import {writeNfcDeviceInfoRecord} from '../../../runtime/tags/deviceInfo';
import {LOG} from '../../../utils/log';
import {isNfcRwReadyForPhone} from '../../../utils/nfcReadiness';
import {say} from '../../../utils/say';
import {textUtf8ToByteArray} from '../../../utils/textBytes';
import {findTags} from '../../nodes';

export const models = ['QM_T7_D1LX', 'GW_VELK_ESC0'] as const;

export interface TagWritingState {
  model: string;
  /** of the device whose tag comes next, with colons; "" until its code was scanned */
  mac: string;
  /** The last one was written. */
  isInfoWrited: boolean;
}

export const infoOf = ({model, mac}: Pick<TagWritingState, 'model' | 'mac'>) =>
  JSON.stringify({model, sn: mac.replaceAll(':', '')});

export function createTagWriting(changed: (state: TagWritingState) => void) {
  let state: TagWritingState = {model: models[0], mac: '', isInfoWrited: false};
  let isWriting = false;
  const change = (changes: Partial<TagWritingState>) => {
    state = {...state, ...changes};
    changed(state);
  };

  /** A record that was written in part does not open; the next tap writes it anew. */
  const fail = () => {
    say('Fail', {ms: 500, isError: true});
    alerts.alert(t('Fail'), t('PleaseTapTheDeviceToWriteNfc'));
  };

  async function write(tag: NfcTag): Promise<void> {
    if (!(await isNfcRwReadyForPhone(tag))) return say('FailedPleaseTapTheDeviceAgain', {isError: true});
    const {mac, model} = state;
    if (!mac) return say('PleaseScanQRCodeFirst');
    say('WritingNfc', {ms: 5000});
    try {
      const outcome = await writeNfcDeviceInfoRecord(tag, textUtf8ToByteArray(infoOf({mac, model})));
      if (outcome !== 'written') return fail();
    } catch (error) {
      LOG.extend('FACTORY').warn('The tag was not written:', error);
      return fail();
    }
    say('Success', {ms: 500});
    // Another code may have been scanned meanwhile.
    if (state.mac !== mac) return;
    change({mac: '', isInfoWrited: true});
    await nfc.stop();
  }

  return {
    setModel: (model: string) => change({model}),
    /** The camera is open again: whoever taps now would get the record of the device before. */
    forget: () => change({mac: '', isInfoWrited: false}),
    take(mac: string): void {
      change({mac, isInfoWrited: false});
      findTags({
        prompt: t('PleaseTapTheDeviceToWriteNfc'),
        async found(tag) {
          if (isWriting) return;
          isWriting = true;
          await write(tag).finally(() => {
            isWriting = false;
          });
        },
      });
    },
    close: () => void nfc.stop(),
  };
}
