import {t} from '../configs/t';
import {alerts} from '../platform/alerts';
import {say} from '../utils/say';
import {careAboutNoEditable, isUnread} from './meshQueries';
import type {MeshConfig} from './records';

/** a lock with a pen, an arrow, a pencil */
const UNLOCK = '\u{1F50F}\u2192\u270F\uFE0F';

/**
 * To be asked before a change of the current mesh. While that is locked it tells the user where to unlock it. One that the
 * phone has yet to learn of looks empty, and a device that joins would get the address of another.
 */
export function refusesEdits(mesh: MeshConfig | undefined, isCloudLogin: boolean): boolean {
  if (isUnread(mesh)) {
    say('NetworkNotFetched');
    return true;
  }
  if (!mesh?.noEditable || !careAboutNoEditable({mesh, isCloudLogin})) return false;
  const why = t('ToAvoidChaosWhenMultiPhonesCloudUploadedMeshIsNotEditableByDefaultInLocalControl');
  alerts.alert(t('Remind'), `${why} ${t('YouCanLetItBeEditableInMeshListPage')}${UNLOCK}`);
  return true;
}
