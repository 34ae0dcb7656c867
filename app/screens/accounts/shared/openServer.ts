import {t} from '../../../configs/t';
import {alerts} from '../../../platform/alerts';
import {isOpenToOthers} from '../../../utils/houseAddress';

/** The user knows of these. */
const agreed = new Set<string>();

/** Nothing is sent to a server where others can read it before the user has agreed. */
export function agreesToServer(address: string): boolean | Promise<boolean> {
  if (!isOpenToOthers(address) || agreed.has(address)) return true;
  return new Promise((resolve) => {
    const agree = () => {
      agreed.add(address);
      resolve(true);
    };
    const buttons = [
      {text: t('Cancel'), style: 'cancel' as const, onPress: () => resolve(false)},
      {text: t('Continue'), onPress: agree},
    ];
    alerts.alert(t('OthersCanReadAlong'), `${address}\n\n${t('UseAddressWithHttps')}`, buttons, {cancelable: false});
  });
}
