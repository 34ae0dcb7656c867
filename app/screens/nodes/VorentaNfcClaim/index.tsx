// Claims one device after the other: the phone is held to each.

import {useCallback, useEffect, useRef, useState} from 'react';
import {useStore} from 'react-redux';
import {useActions} from '../../../cloud/actions';
import {VorentaController} from '../../../cloud/vorenta';
import {t} from '../../../configs/t';
import {viewOf} from '../../../mesh/runtime/view';
import type {ScreenProps} from '../../../shell/routeTable';
import {useHiddenTabBar} from '../../../shell/useHiddenTabBar';
import {Message, Screen} from '../../../shell/widgets';
import type {RootState} from '../../../store/rootReducer';
import {say} from '../../../utils/say';
import {NfcDialog} from '../claimPages/NfcDialog';
import {openTagReader} from '../claimPages/tagReader';

const PROMPT = 'PleaseBringTheBackOfYourPhoneCloserToTheDevice';

export const LayoutComponent = ({navigation}: Pick<ScreenProps, 'navigation'>) => {
  const actions = useActions();
  const {getState} = useStore<RootState>();
  const [isWaiting, setWaiting] = useState(false);
  const [problem, setProblem] = useState<string>();
  const reader = useRef<ReturnType<typeof openTagReader>>(undefined);
  useHiddenTabBar(navigation);

  useEffect(() => {
    const opened = openTagReader({
      view: () => viewOf(getState()),
      actions,
      controller: VorentaController,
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
  }, [actions, getState, navigation]);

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
