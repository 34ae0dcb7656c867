// Keeps what the phone has stored in step with the account's server. The pages show the stored data meanwhile.

import type {Actions} from '../../../cloud/actions';
import {groupService} from '../../../cloud/services/groupService';
import {session} from '../../../cloud/session';
import {VorentaController} from '../../../cloud/vorenta';
import {isUnread} from '../../../common/meshQueries';
import {listedMeshes} from '../../../store/device/meshes';
import {hiddenNetworks, knowledgeOf, openNetwork} from '../../../store/openNetwork';
import type {RootState} from '../../../store/rootReducer';
import {LOG} from '../../../utils/log';
import {readGroups, readNetwork, readNetworks} from '../shared/serverReads';
import type {UploadEnding} from '../upload/run';
import {isUploadWaiting} from '../upload/waiting';

interface CloudData {
  isRunning: boolean;
  /** what is being uploaded */
  line?: string;
  /** not everything could be read, or brought there: what is shown may be old */
  hasFailed: boolean;
  /** The network that is open could be read; to do so again costs much. */
  hasNetwork: boolean;
  /** the map of the account's areas, once it is known to hold some */
  mapId?: number;
}

/** Before the server has answered. */
export const firstCloudData = ({user: {areaMap}}: RootState): CloudData => ({
  isRunning: false,
  hasFailed: false,
  hasNetwork: false,
  mapId: areaMap?.id,
});

interface Surroundings {
  getState(): RootState;
  actions: Actions;
  show(data: CloudData): void;
}

const MAP = 'Default Map';
const log = LOG.extend('HOME');

export function createCloudData({getState, actions, show}: Surroundings) {
  let data = firstCloudData(getState());
  /** whether the login is still the one under which the server has refused what is left to go up */
  let isRefused = () => false;
  let running: {isWanted(): boolean; done: Promise<void>} | undefined;
  /** The server has not said whether there are areas. */
  let areAreasOpen = false;

  const set = (changes: Partial<CloudData>) => {
    data = {...data, ...changes};
    show(data);
  };

  async function upload(isUnasked: boolean): Promise<UploadEnding> {
    if (isRefused() || !isUploadWaiting(getState())) return 'told';
    const isSameLogin = session();
    const {uploadData} = await import('../upload');
    const ending = await uploadData({getState, actions, isUnasked, show: (line) => set({line})});
    set({line: undefined});
    if (ending === 'told' && isUploadWaiting(getState())) isRefused = isSameLogin;
    return ending;
  }

  /** Of another login's network this one is told nothing. */
  const openId = () => openNetwork(getState()).mesh?.cloudId;
  const succeeded = () => true;

  /** Tells whether it could be read. */
  const readOpen = (cloudId: number, isUnasked: boolean, after?: Promise<unknown>) =>
    readNetwork(actions, cloudId, isUnasked, after).then(succeeded, (failure) => {
      log.warn('The network was not read:', failure);
      return false;
    });

  /**
   * Tells what could be read. Rejects when not even the networks can be. All is asked for at once, and taken over in the order
   * in which one rests on the other.
   */
  async function read(isUnasked: boolean) {
    const before = openId();
    const answer = groupService.getDisGroup({});
    const networks = readNetworks(actions, isUnasked);
    const untilStillOpen = () => networks.then(() => openId() === before || Promise.reject());
    const known = before ? readOpen(before, isUnasked, untilStillOpen()) : undefined;
    const open = networks.then(() => {
      const cloudId = openId();
      return !cloudId || (cloudId === before ? known : readOpen(cloudId, isUnasked));
    });
    // The store has shown why they could not be had, if anybody has asked for them.
    const groups = readGroups(actions, isUnasked, {answer, after: open}).then(succeeded, () => false);
    // Through its gateway they can be used before the lamps are known. What they are told from now on is newer than the answer.
    const unread = networks.then(() => isUnread(openNetwork(getState()).mesh) || Promise.reject());
    readGroups(actions, true, {answer, after: unread}).catch(() => undefined);
    await networks;
    return {hasNetwork: !!(await open), hasGroups: await groups};
  }

  /** Without a login nobody can ask for them any more, and a device that joined then would get an address in use. */
  async function readHidden(isSameLogin: () => boolean): Promise<void> {
    for (const mesh of listedMeshes(hiddenNetworks(getState()))) {
      if (!isSameLogin() || !mesh.cloudId || knowledgeOf(getState(), mesh) === 'complete') continue;
      try {
        await readNetwork(actions, mesh.cloudId, true);
      } catch (failure) {
        log.warn('A network that was set up without a server was not read:', failure);
        return;
      }
    }
  }

  async function refresh(isSameLogin: () => boolean, isUnasked: boolean): Promise<void> {
    set({isRunning: true});
    const nothing = {hasNetwork: false, hasGroups: false};
    const ending = await upload(isUnasked).catch(() => 'gone');
    if (!isSameLogin()) return;
    const {hasNetwork, hasGroups} = ending === 'gone' ? nothing : await read(isUnasked).catch(() => nothing);
    // The answers of another login say nothing of this one.
    if (!isSameLogin()) return;
    actions.saveGotDataFromServer(true);
    actions.justReplaceMeshSetting();
    set({isRunning: false, hasFailed: !hasNetwork || !hasGroups || ending === 'open', hasNetwork});
    if (hasNetwork) void readHidden(isSameLogin);
    if (hasNetwork && areAreasOpen) void findAreas();
  }

  async function findAreas(): Promise<void> {
    const isSameLogin = session();
    areAreasOpen = false;
    try {
      const map = (await VorentaController.getAreaMapList({})).find(({name}) => name === MAP);
      const areas = map ? await VorentaController.getAreaList({mapId: map.id}) : [];
      const found = map && areas.length ? {id: map.id, areas} : null;
      actions.saveAreaMap(found);
      set({mapId: found?.id});
    } catch {
      // Those of the last time stay on view: another page in their place would come under the finger.
      areAreasOpen = isSameLogin();
    }
  }

  /** First what the server lacks goes there, then all is read. One that is asked for meanwhile is the same. */
  function start(isUnasked: boolean): Promise<void> {
    if (!running?.isWanted()) {
      const isWanted = session();
      const own = {isWanted, done: refresh(isWanted, isUnasked)};
      running = own;
      void own.done.finally(() => {
        if (running === own) running = undefined;
      });
    }
    return running.done;
  }

  return {
    /** for a user who waits */
    refresh: () => start(false),

    /** Something has changed just now, which an answer that is there already does not tell. */
    async readAgain(): Promise<void> {
      const isSameLogin = session();
      if (running?.isWanted()) await running.done;
      if (isSameLogin()) await start(true);
    },

    findAreas,
  };
}
