import {useEffect} from 'react';
import {Dimensions} from 'react-native';
import {useSelector, useStore} from 'react-redux';
import {useActions} from '../../cloud/actions';
import {config} from '../../configs/config';
import {settings} from '../../configs/settings';
import {alerts} from '../../platform/alerts';
import {device} from '../../platform/device';
import {toasts} from '../../platform/toasts';
import {asRecord, asRecords} from '../../store/device/input';
import type {RootState} from '../../store/rootReducer';
import {isLoggedIn} from '../../store/storage/takeBackLogin';
import {lostWords} from '../lostNetworks';
import {motion} from '../theme';

interface StoredDevice {
  isIncomplete: boolean;
  lostNetworks: string[];
  ndata: unknown;
}

/** Loads what is stored, follows the window, and shows the short notes of the store. */
export const Utils = () => {
  const actions = useActions();
  const store = useStore<RootState>();
  const {text, timeout = motion.toast, id} = useSelector(({utils}: RootState) => utils.toast);

  useEffect(() => {
    const load = () =>
      actions.getReducerFromAsyncStorage((slices) => {
        const {device, user} = asRecord<{device: unknown; user: unknown}>(slices);
        const {isIncomplete, lostNetworks = [], ndata} = asRecord<StoredDevice>(device);
        // The start pages say it themselves, for as long as there is no network.
        const isAtStart = !config.ipfsBackend && !isLoggedIn(user) && !asRecords(ndata).length;
        const {title, text} = lostWords(lostNetworks);
        if (isIncomplete && !isAtStart) alerts.alert(title, text);
      });
    // In a new window of the phone the app goes on, and knows more than what is stored.
    if (!store.getState().device.gotReducerFromAsyncStorage) load();
    if (!config.ipfsBackend) {
      const {ossBaseAccesskeyId, ossBaseAccesskeySecret, ossBaseEndPoint} = settings;
      actions.saveAppBaseCfg({
        ossAccesskeyId: ossBaseAccesskeyId,
        ossAccesskeySecret: ossBaseAccesskeySecret,
        ossEndPoint: ossBaseEndPoint,
      });
    }
    const resized = Dimensions.addEventListener('change', () => actions.layout());
    const stop = device.onAppState((state) => state === 'active' && device.setNavigationButtons('light'));
    return () => {
      resized.remove();
      stop();
    };
  }, [actions, store]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the id alone tells a new note, which may read like the last
  useEffect(() => {
    if (id !== null) toasts.note({text: text ?? 'Toast', duration: Math.max(0, timeout - motion.note)});
  }, [id]);

  return null;
};
