/*
 * Finds NFC-V tags in the phone's reader mode and passes them to the callbacks of the caller. The
 * commands come from `iso15693` and go out through `manager.transceive`, on the connection that
 * the tag handler opens before it calls `found`.
 */
import manager, {NfcAdapter, NfcEvents, NfcTech} from 'react-native-nfc-manager';
import {iso15693} from './iso15693';
import type {Nfc} from './types';

const ignore = () => undefined;

export const nfc: Nfc = {
  ...iso15693((frame) => manager.transceive(frame)),
  async discover({found, missing, disabled, failed, promptNeeded}) {
    try {
      if (!(await manager.isSupported())) return missing();
      await manager.start();
      if (!(await manager.isEnabled())) return disabled();
      // Set before the registration below, so that a tag which is in the field already finds its
      // handler.
      manager.setEventListener(NfcEvents.DiscoverTag, async ({id}) => {
        // The tag before is let go, or the phone takes no new one.
        await manager.close().catch(ignore);
        try {
          await manager.connect([NfcTech.NfcV]);
          if (id) found({id});
        } catch {
          // gone again; it is reported anew when it comes back
        }
      });
      await manager.registerTagEvent({
        isReaderModeEnabled: true,
        readerModeFlags: NfcAdapter.FLAG_READER_NFC_V | NfcAdapter.FLAG_READER_SKIP_NDEF_CHECK,
      });
      promptNeeded();
    } catch (error) {
      failed(error instanceof Error ? error : new Error(String(error)));
    }
  },
  async stop() {
    // The handler goes first, so that no tag connects anew during the clean-up. Failures of the
    // next two steps are ignored, as discovery may not be running.
    manager.setEventListener(NfcEvents.DiscoverTag, null);
    await manager.close().catch(ignore);
    await manager.unregisterTagEvent().catch(ignore);
  },
};
