import {getModelIdStringType} from '../../common/nodeKinds';
import type {MeshNode} from '../../common/records';
import {failureText} from '../../store/serverFailure';
import {say} from '../../utils/say';
import type {Actions} from '../actions';
import {requests} from './requests';

const SERVER_MS = 9000;

interface Renaming {
  actions: Pick<Actions, 'saveMeshNode'>;
  isCloudCtrl: boolean;
  isCloudLogin: boolean;
}

/** Under cloud control the server has to agree first; if it does not, the user has read why. */
export async function renameDevice(
  {actions, isCloudCtrl, isCloudLogin}: Renaming,
  device: MeshNode,
  name: string,
): Promise<void> {
  const {id, m, n} = device;
  const typeName = getModelIdStringType({node: device});
  const tell = () => requests.fetchPutUpdateNode({[`${typeName}Id`]: id, typeName, name, msTimeout: SERVER_MS});
  const keep = () => actions.saveMeshNode({m, n: name, isOnServer: true});
  if (!isCloudCtrl) {
    actions.saveMeshNode({m, n: name});
    // Without an answer the name waits for the next upload.
    if (isCloudLogin && id) tell().then(keep, () => undefined);
    return;
  }
  if (!id) return say('RenameFailedYouCanRenameLater');
  await tell().then(keep, (failure) => {
    const why = failureText(failure, {
      timeout: 'InquireDeviceOnServerTimeout',
      other: 'UpdateLightOnServerFailed',
    });
    say(why, {isError: true, about: n});
  });
}
