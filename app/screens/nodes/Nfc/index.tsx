// Looks for one tag and hands it to whoever opened the page, with the reader still running.

import {useEffect} from 'react';
import {t} from '../../../configs/t';
import {nfc} from '../../../platform/nfc';
import type {ScreenProps} from '../../../shell/routeTable';
import {useHiddenTabBar} from '../../../shell/useHiddenTabBar';
import {Message, Screen} from '../../../shell/widgets';
import {eventEmitter} from '../../../utils/eventEmitter';
import {findTags} from '../claimPages/tagReader';

const PROMPT = 'LetYourPhoneTapTheDeviceToClaim';

interface NfcProps extends Pick<ScreenProps, 'navigation'> {
  /** the event under which the tag is handed over */
  route: {params: {returnResultName?: 'NfcDeviceClaim'}};
}

export const LayoutComponent = ({navigation, route}: NfcProps) => {
  const {returnResultName} = route.params;
  useHiddenTabBar(navigation);
  useEffect(() => {
    // Cleared by the cleanup, so a tag that is found after the page has gone neither emits nor
    // navigates back a second time.
    let isOpen = true;
    let isTaken = false;
    findTags({
      prompt: t(PROMPT),
      found(tag) {
        if (!isOpen || isTaken) return;
        // Set before the event and goBack, because the cleanup reads it: once a tag is handed over
        // the reader is left running for the receiver. Without an event name it stays false, so
        // the cleanup stops the reader.
        isTaken = !!returnResultName;
        // The receiver gets a shallow copy of the tag.
        if (returnResultName) eventEmitter.emit(returnResultName, {...tag});
        navigation.goBack();
      },
    });
    return () => {
      isOpen = false;
      if (!isTaken) void nfc.stop();
    };
  }, [navigation, returnResultName]);

  return (
    <Screen title="NFC" onBack={navigation.goBack}>
      <Message picture="nfc-tip" text={t(PROMPT)} />
    </Screen>
  );
};
