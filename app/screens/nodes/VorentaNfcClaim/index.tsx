// Claims one device after the other: the phone is held to each.

import {useCallback, useEffect, useRef, useState} from 'react';
import {t} from '../../../configs/t';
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
  const [problem, setProblem] = useState<string>();
  const reader = useRef<ReturnType<typeof openTagReader>>(undefined);
  useHiddenTabBar(navigation);

  useEffect(() => {
    const opened = openTagReader({
      ...context,
      prompt: t(PROMPT),
      ready: () => setWaiting(true),
      unable: setProblem,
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
  }, [context, navigation]);

  const cancel = useCallback(() => {
    setWaiting(false);
    void reader.current?.close();
  }, []);

  return (
    <Screen title="NFC" onBack={navigation.goBack}>
      <Message picture="nfc-tip" text={problem} />
      <NfcDialog visible={isWaiting} text={PROMPT} onClose={cancel} />
    </Screen>
  );
};
