// The configuration of the meshes travels as a file in the thread that all nodes of the account share. Each node takes over
// what another one has written.

import {config} from '../../configs/config';
import type {PeerFile} from '../../platform/peerNode/types';
import {asRecord, isRecord} from '../../store/device/input';
import {outcome} from '../../store/outcome';
import type {DeviceFile} from '../services/deviceService';
import {dateOf, type ReadFile} from '../services/p2pService';
import {peerNode} from '../services/peerNode';
import {accountPeers, log, type PeersContext} from './context';
import {HalvaneController} from './HalvaneController';
import {ANY, messageFrom, publishMessage} from './messages';

type SharedConfig = DeviceFile & {ipfsPeer?: string};

const MOST_TRIED = 100;

/** A mesh without one of its lists would take the lamps or groups away that are here. */
const isWhole = (meshes: unknown): boolean =>
  Array.isArray(meshes) &&
  meshes.every(
    (mesh) => isRecord(mesh) && Array.isArray(mesh.b_virtual_screens) && Array.isArray(mesh.b_screen_groups),
  );

export function createConfigFiles({view, actions}: PeersContext) {
  /** ms, of the configuration that the meshes have here */
  let known = 0;

  /** Anybody in the thread can write files; keys and lamps are taken over from nodes of the account alone. */
  async function isFromFriend({ipfsPeer}: SharedConfig): Promise<boolean> {
    if (!ipfsPeer) return false;
    const isListed = (ids: readonly string[]) => ids.includes(ipfsPeer);
    return (
      isListed([view().textile.ipfsPeer, ...view().gateways.map(({peer}) => peer), ...accountPeers()]) ||
      isListed(await peerNode().accountPeers())
    );
  }

  /** Tells whether the meshes are those of the file now. */
  async function takeOver({content, date}: ReadFile): Promise<boolean> {
    const data = asRecord<SharedConfig>(content);
    if (data.p !== 'tf' || !isWhole(data.device?.ndata)) return false;
    if (!(await isFromFriend(data))) {
      log.warn('A configuration of a stranger was left alone.');
      return false;
    }
    // Reading it may have taken longer than reading the next one.
    if (date < known) return false;
    known = date;
    await outcome(actions.updateDevicesFromData, {data});
    return true;
  }

  let isAnyKnown = false;
  /** Radio gateways are told what to do by files too, which may be newer than any configuration. */
  async function takeOlder(): Promise<boolean> {
    const files = (await outcome(actions.textileFilesList, {limit: MOST_TRIED})) as ReadFile[];
    for (const file of files.slice(1)) if (await takeOver(file)) return true;
    return false;
  }

  /** A page may list a thread without files meanwhile. */
  const hasFiles = () => {
    isAnyKnown ||= view().textile.files.length > 0;
    return isAnyKnown;
  };

  return {
    hasFiles,

    /** The newest configuration that the node has when it starts. */
    async readFirst(): Promise<void> {
      const [newest] = (await outcome(actions.textileFilesList, {limit: 1})) as ReadFile[];
      if (!newest) return;
      if (config.ignoreUpdateDevicesFromDataOnce) {
        config.ignoreUpdateDevicesFromDataOnce = false;
        known = Math.max(known, newest.date);
        return;
      }
      if (!(await takeOver(newest)) && !(await takeOlder())) return;
      await HalvaneController.textileAccountSync();
      actions.textileAccountGet({needSave: hasFiles()});
    },

    /** Another node has added a file. Files of this one, and older ones, are no news. */
    async takeNewer(item: PeerFile): Promise<void> {
      if (dateOf(item) <= known) return;
      const [file] = (await outcome(actions.textileFileUpdate, {item})) as ReadFile[];
      const {textile, topic} = view();
      if (asRecord<SharedConfig>(file.content).ipfsPeer === textile.ipfsPeer) {
        known = Math.max(known, file.date);
        return;
      }
      if (!(await takeOver(file))) return;
      const told = messageFrom(textile.ipfsPeer, 'state', ANY, {file: 'updated'});
      if (topic) await publishMessage(topic, told);
    },
  };
}
