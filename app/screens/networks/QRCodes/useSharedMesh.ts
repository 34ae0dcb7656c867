import {useStore} from 'react-redux';
import {useActions} from '../../../cloud/actions';
import {t} from '../../../configs/t';
import {alerts} from '../../../platform/alerts';
import {readShare, takeShare} from '../../../runtime/takeShare';
import type {RootState} from '../../../store/rootReducer';
import {say} from '../../../utils/say';

const isAgreed = () =>
  new Promise<boolean>((resolve) =>
    alerts.alert(
      t('Remind'),
      t('ReplaceMeshSetting'),
      [
        {text: t('Cancel'), style: 'cancel', onPress: () => resolve(false)},
        {text: t('Confirm'), onPress: () => resolve(true)},
      ],
      {cancelable: false},
    ),
  );

/**
 * What becomes of the code of a shared mesh: tells whether the phone holds the mesh in the end. `reading` is told while the
 * mesh is being fetched; `isWanted` ends it when the user has left.
 */
export function useSharedMesh(reading: (isReading: boolean) => void, isWanted: () => boolean) {
  const actions = useActions();
  const {getState} = useStore<RootState>();
  return async (code: string): Promise<boolean> => {
    reading(true);
    const share = await readShare(code).finally(() => reading(false));
    if (!isWanted()) return false;
    if (typeof share === 'string') {
      say(share, {isError: true});
      return false;
    }
    return (await isAgreed()) && takeShare({getState, actions}, share);
  };
}
