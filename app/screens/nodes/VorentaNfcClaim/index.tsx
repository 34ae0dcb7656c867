// Claims one device after the other: the phone is held to each. Where it looks for none any more, the page says so, and
// begins anew.

import {useCallback, useEffect, useRef, useState} from 'react';
import {t} from '../../../configs/t';
import {device} from '../../../platform/device';
import type {ScreenProps} from '../../../shell/routeTable';
import {useHiddenTabBar} from '../../../shell/useHiddenTabBar';
import {Message, Screen} from '../../../shell/widgets';
import {say} from '../../../utils/say';
import {NfcDialog} from '../claimPages/NfcDialog';
import {openTagReader} from '../claimPages/tagReader';
import {useClaimContext} from '../claimPages/useClaimContext';

const PROMPT = 'PleaseBringTheBackOfYourPhoneCloserToTheDevice';

export const LayoutComponent = ({navigation}: Pick<ScreenProps, 'navigation'>) => {
  const context = useClaimContext();
  const [isWaiting, setWaiting] = useState(false);
  /** why the phone looks for no tag; empty where the user has ended that */
  const [why, setWhy] = useState<string>();
  /** how often it has begun, and whether that was by itself */
  const [turn, setTurn] = useState({isKnown: false});
  const reader = useRef<ReturnType<typeof openTagReader>>(undefined);
  useHiddenTabBar(navigation);

  useEffect(() => {
    setWhy(undefined);
    const opened = openTagReader({
      ...context,
      prompt: t(PROMPT),
      ready: () => setWaiting(true),
      unable: setWhy,
      ...turn,
      tell({text, ...look}) {
        setWaiting(false);
        say(text, look);
      },
      ended({node, isNextWelcome}) {
        if (isNextWelcome) setWaiting(true);
        else if (node) navigation.goBack();
      },
    });
    reader.current = opened;
    return () => void opened.close();
  }, [context, navigation, turn]);

  // NFC may have been switched on meanwhile.
  useEffect(
    () => (why ? device.onAppState((state) => state === 'active' && setTurn({isKnown: true})) : undefined),
    [why],
  );

  const cancel = useCallback(() => {
    setWaiting(false);
    setWhy('');
    void reader.current?.close();
  }, []);

  return (
    <Screen title="NFC" onBack={navigation.goBack}>
      {why === undefined ? (
        <Message picture="nfc-tip" />
      ) : (
        <Message
          // Whoever has ended it may have claimed what there was: nothing has failed.
          picture={why ? undefined : 'nfc-tip'}
          text={why}
          button={{label: t(why ? 'TryAgain' : 'ClaimDevice'), onPress: () => setTurn({isKnown: false})}}
        />
      )}
      <NfcDialog visible={isWaiting} text={PROMPT} onClose={cancel} />
    </Screen>
  );
};
