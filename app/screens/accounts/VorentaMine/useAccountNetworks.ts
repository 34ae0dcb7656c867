import {useEffect} from 'react';
import type {Actions} from '../../../cloud/actions';
import {session} from '../../../cloud/session';
import {outcome} from '../../../store/outcome';

/** This build has no home that reads the account's networks, and maintenance needs their keys. */
export function useAccountNetworks(isWanted: boolean, actions: Actions): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: the page lives as long as the login
  useEffect(() => {
    if (!isWanted) return;
    const isSameLogin = session();
    // Without an answer the phone works with what it has stored.
    const end = () => {
      if (!isSameLogin()) return;
      actions.saveGotDataFromServer(true);
      actions.justReplaceMeshSetting();
    };
    outcome(actions.updateDevices, {}).then(end, end);
  }, []);
}
