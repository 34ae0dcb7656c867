/*
 * Asks for confirmation and then only tells the user what to do next; nothing is deleted here.
 */
import {getGatewaysInMeshs, getNodesInMeshs} from '../../../common/meshQueries';
import {t} from '../../../configs/t';
import {alerts} from '../../../platform/alerts';
import {validMeshes} from '../../../store/device/meshes';
import type {RootState} from '../../../store/rootReducer';
import {say} from '../../../utils/say';

/** Who still has devices loses them with the account. Accounts are deleted by hand, on request. */
function nextStep({device}: Pick<RootState, 'device'>) {
  // Set after the spread, isCloudLogin overrides the value in the store.
  const meshs = validMeshes(device.ndata, {...device, isCloudLogin: true});
  // Devices come before gateways: with two devices and one gateway left, the user hears about the
  // devices first.
  if (getNodesInMeshs({meshs}).length) return 'PleaseDeleteAllDevicesFirst';
  return getGatewaysInMeshs({meshs}).length ? 'PleaseDeleteAllGatewaysFirst' : 'PleaseContactDeveloper';
}

/**
 * The state is read on Confirm, so devices removed while the alert was open no longer count.
 */
export const deleteAccount = (getState: () => Pick<RootState, 'device'>) =>
  alerts.alert(t('Remind'), t('DeleteYourAccount'), [
    {text: t('Cancel'), style: 'cancel'},
    {text: t('Confirm'), onPress: () => say(nextStep(getState()))},
  ]);
