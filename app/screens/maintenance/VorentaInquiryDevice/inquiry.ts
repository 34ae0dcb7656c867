// Tells to whom a device belongs and in which network it works: the server knows it of all devices, the phone of those in
// its own meshes.

import {VorentaController} from '../../../cloud/vorenta';
import {getInfoOfDevice} from '../../../common/meshQueries';
import {getModelIdStringType} from '../../../common/nodeKinds';
import {t} from '../../../configs/t';
import type {NfcTag} from '../../../platform/nfc/types';
import {readNfcDeviceInfoRecord} from '../../../runtime/tags/deviceInfo';
import {usersMeshes} from '../../../store/device/meshes';
import {serverFailure} from '../../../store/serverFailure';
import type {MeshView} from '../../../store/view';
import {macOfSerialOrCode} from '../../../utils/bluetoothNames';
import {LOG} from '../../../utils/log';
import {say} from '../../../utils/say';

const SERVER_MS = 9000;

interface Owner {
  username?: string;
  meshName?: string;
  /** as the user reads it */
  nodeType?: string;
}

export interface Inquired extends Owner {
  /** with colons */
  mac: string;
  isAsking?: boolean;
}

interface Options {
  view(): Pick<MeshView, 'isCloudLogin' | 'device'>;
  changed(device: Inquired): void;
}

async function askServer(mac: string): Promise<Owner> {
  const request = {sn: mac.replaceAll(':', ''), msTimeout: SERVER_MS};
  const {username, network, device} = await VorentaController.fetchInfoOfDevice(request);
  return {username, meshName: network?.name, nodeType: device?.nodeType && t(device.nodeType)};
}

function askPhone(mac: string, {device}: Pick<MeshView, 'device'>): Owner {
  const meshs = usersMeshes(device);
  const found = getInfoOfDevice({meshs, macAddress: mac});
  if (!found) return {};
  return {meshName: found.mesh.c_client_config?.name, nodeType: t(getModelIdStringType({node: found.device}))};
}

/** It stays, so that whoever holds the phone to a device can read it afterwards. */
function sayFailure(failure: unknown): void {
  const {isTimeout, status, error} = serverFailure(failure);
  const other = status === 403 ? 'LoginExpiredPleaseLoginAgain' : 'CanNotInquireDeviceFromServer';
  if (error) say(error, {stays: true});
  else say(isTimeout ? 'InquireDeviceOnServerTimeout' : other, {stays: true, isError: true});
}

export function createInquiry({view, changed}: Options) {
  let latest = 0;

  /** `text`: what a QR code or a tag says of the device */
  async function inquire(text: string): Promise<void> {
    const mac = macOfSerialOrCode(text);
    if (!mac) return say('InvalidDevice');
    const own = ++latest;
    if (!view().isCloudLogin) return changed({mac, ...askPhone(mac, view())});
    // Nothing of the device before may stand beside the new MAC.
    changed({mac, isAsking: true});
    try {
      const owner = await askServer(mac);
      if (own === latest) changed({mac, ...owner});
    } catch (failure) {
      if (own !== latest) return;
      changed({mac});
      sayFailure(failure);
    }
  }

  return {
    inquire,
    /** Tells whether the tag could be read. */
    async readTag(tag: NfcTag): Promise<boolean> {
      try {
        const {sn} = await readNfcDeviceInfoRecord(tag);
        void inquire(typeof sn === 'string' ? sn : '');
        return true;
      } catch (failure) {
        LOG.extend('INQUIRY').warn('onDiscoverTag:', failure);
        say('FailedPleaseTapTheDeviceAgain', {isError: true});
        return false;
      }
    },
    /** Answers that are on their way find nobody. */
    close(): void {
      latest++;
    },
  };
}
