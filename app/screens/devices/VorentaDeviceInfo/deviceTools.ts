// What the page does to the device.

import {VorentaController} from '../../../cloud/vorenta';
import {type ProfileOwner, requestOf} from '../../../cloud/vorenta/editProfile';
import {renameDevice} from '../../../cloud/vorenta/rename';
import {refusalOfNodeName} from '../../../common/nodeName';
import {refusesEdits} from '../../../common/readOnlyMesh';
import {t} from '../../../configs/t';
import {viewOf} from '../../../store/view';
import {refuse, say} from '../../../utils/say';
import {deviceOf} from './deviceOf';

type ToolsContext = Omit<ProfileOwner, 'node'> & {mac: string};

const LONGER_MS = 3000;

export function createDeviceTools({mac, ...owner}: ToolsContext) {
  const {getState, actions} = owner;
  const view = () => viewOf(getState());
  const device = () => deviceOf(view(), mac);

  const isReadOnly = () => refusesEdits(view().mesh, view().isCloudLogin);

  return {
    isReadOnly,

    /** A device that the server knows is deleted there too. */
    mayReset(): boolean {
      const {mesh, isCloudLogin} = view();
      if (isCloudLogin || mesh?.createType === 'offlineCreated') return !isReadOnly();
      say('ResetDeviceNeedLoginFirst', {ms: LONGER_MS});
      return false;
    },

    /** The images lie on a server, which gives them to its users. */
    mayUpgrade(): boolean {
      const {isCloudLogin} = view();
      if (!isCloudLogin) say('Please log in first', {ms: LONGER_MS});
      return isCloudLogin;
    },

    /** Its settings point it to the server, which has no say under local control. */
    mayConfigure(): boolean {
      const isLocal = !!view().secret?.localControl;
      if (isLocal) say('NowIsLocalControl', {ms: 1000});
      return !isLocal;
    },

    /** Gives the text to show when the dialog has gone. */
    async reboot(): Promise<string> {
      const refusal = await VorentaController.reboot(requestOf({...owner, node: device()}));
      return refusal ?? t('RestartCommandSentSuccessfully');
    },

    /** Gives true when the dialog may close; a name that the server refuses is given up. */
    async saveEditNode(name: string): Promise<boolean> {
      const node = device();
      if (name === node.n) return true;
      const refusal = refusalOfNodeName(name, view().nodesFetched);
      if (refusal) {
        refuse(refusal);
        return false;
      }
      await renameDevice({...view(), actions}, node, name);
      return true;
    },
  };
}

export type DeviceTools = ReturnType<typeof createDeviceTools>;
