import {useEffect, useState} from 'react';
import type {Actions} from '../../../cloud/actions';
import {session} from '../../../cloud/session';
import {useAgain} from '../../../shell/useAgain';
import {outcome} from '../../../store/outcome';

/** This build has no home that reads the account's networks, and maintenance needs their keys. */
export function useAccountNetworks(isWanted: boolean, actions: Actions): void {
  const [isOwed, setOwed] = useState(false);
  const read = async (isUnasked: boolean) => {
    const isSameLogin = session();
    setOwed(false);
    const isAnswered = await outcome(actions.updateDevices, {isUnasked}).then(
      () => true,
      () => false,
    );
    if (!isSameLogin()) return;
    // Without an answer the phone works with what it has stored.
    actions.saveGotDataFromServer(true);
    actions.justReplaceMeshSetting();
    setOwed(!isAnswered);
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: the page lives as long as the login
  useEffect(() => {
    if (isWanted) void read(false);
  }, []);
  useAgain(isOwed, () => void read(true));
}
