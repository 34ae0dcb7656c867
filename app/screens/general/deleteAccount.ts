import {getGatewaysInMeshs, getNodesInMeshs} from '../../common/meshQueries';
import type {MeshConfig} from '../../common/records';
import {t} from '../../configs/t';
import {alerts} from '../../platform/alerts';
import {say} from '../../utils/say';

/** Who still has devices loses them with the account. Accounts are deleted by hand, on request. */
function nextStep(meshs: readonly MeshConfig[]) {
  if (getNodesInMeshs({meshs}).length) return 'PleaseDeleteAllDevicesFirst';
  return getGatewaysInMeshs({meshs}).length ? 'PleaseDeleteAllGatewaysFirst' : 'PleaseContactDeveloper';
}

/** `meshes` gives those of the account. */
export const deleteAccount = (meshes: () => readonly MeshConfig[]) =>
  alerts.alert(t('Remind'), t('DeleteYourAccount'), [
    {text: t('Cancel'), style: 'cancel'},
    {text: t('Confirm'), onPress: () => say(nextStep(meshes()))},
  ]);
