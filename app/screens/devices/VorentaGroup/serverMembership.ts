// Members under cloud control: the server lists them, and takes them in and out.

import {VorentaController} from '../../../cloud/vorenta';
import {knowsChannels} from '../../../cloud/vorenta/channels';
import {groupAddressIn} from '../../../cloud/vorenta/groupAddress';
import {learnChannels} from '../../../cloud/vorenta/learnChannels';
import {createLightPages, type LightPages} from '../../../cloud/vorenta/lightPages';
import {findSameGroup} from '../../../common/groupQueries';
import {isUnread} from '../../../common/meshQueries';
import {modelLabel} from '../../../common/models';
import type {MeshNode} from '../../../common/records';
import {config} from '../../../configs/config';
import {t} from '../../../configs/t';
import type {TextKey} from '../../../i18n';
import {gatewaysInUse} from '../../../store/cloudFlags';
import {listedMeshes, validMeshes} from '../../../store/device/meshes';
import {outcome} from '../../../store/outcome';
import {viewOf} from '../../../store/view';
import {compareVersion} from '../../../utils/compareVersion';
import {LOG} from '../../../utils/log';
import {say} from '../../../utils/say';
import {someNames} from '../../../utils/texts';
import type {EditContext} from './groupEdits';

/** Empty texts ask for everything. */
export interface CandidateFilters {
  meshName: string;
  /** "online" or "offline" */
  status: string;
  /** node type; absent: all */
  model?: number;
}

export const noFilters: CandidateFilters = {meshName: '', status: ''};

/** Until then an older toast would seem to be the last word. */
const WORK_MS = 15_000;
/** to read who has not joined, or not yet */
const NAMES_MS = 4000;

interface Shown {
  members(pages: LightPages): void;
  candidates(pages: LightPages): void;
  /** as typed */
  search(): string;
}

const log = LOG.extend('DEVICES');

export function createServerMembers({getState, actions, group}: EditContext, show: Shown) {
  const members = createLightPages(({name}: {name: string}, page, pageSize) => {
    const {id, name: filterGroupName} = group();
    // Older servers list all lights of a group at once, and those of one group no other way.
    if (page === 1 && id && compareVersion(config.apiVersion || undefined, '2.0.0') < 0) {
      return VorentaController.getLightListInGroup({groupId: id, searchWord: name});
    }
    const groupsFetched = [group()];
    return VorentaController.getLightList({actions, page, pageSize, searchWord: name, groupsFetched, filterGroupName});
  }, show.members);

  const candidates = createLightPages(({meshName, status, model}: CandidateFilters, page, pageSize) => {
    const {device, isCloudLogin} = viewOf(getState());
    const {id} = group();
    return VorentaController.getLightList({
      actions,
      page,
      pageSize,
      meshs: validMeshes(device.ndata, {...device, isCloudLogin}),
      filterMeshName: meshName,
      filterLightStatus: status,
      modelIdString: modelLabel(model),
      isGrouped: !config.mutexGroup,
      excludedGroupIds: config.mutexGroup || !id ? undefined : [id],
    });
  }, show.candidates);

  const read = () => members.first({name: show.search().trim()});
  /** The counts of the group are the server's too. */
  async function readAgain(): Promise<void> {
    await read();
    actions.updateDisGroup({});
  }

  const networkOf = (cloudId: number | undefined) =>
    listedMeshes(getState().device.ndata).find((each) => each.cloudId === cloudId);

  /** The server has nobody there whom it could ask. */
  function isCutOff(cloudId: number | undefined): boolean {
    const gateways = gatewaysInUse(networkOf(cloudId)).map(({m}) => m);
    const {meshOnline} = getState().device;
    const offline = meshOnline.filter(
      ({macAddress, isOnline}) => isOnline === false && !!macAddress && gateways.includes(macAddress),
    );
    return gateways.length > 0 && offline.length === gateways.length;
  }

  /** Those that have joined, and cannot be told of it yet. */
  function silentAmong(cloudId: number | undefined, nodes: readonly MeshNode[]): MeshNode[] {
    const {untold} = findSameGroup(networkOf(cloudId)?.b_screen_groups, group()) ?? {};
    return nodes.filter(({a}) => untold?.includes(a));
  }

  /** The group has an address of its own in each network, to which its members there listen. Gives why they did not join. */
  async function addIn(cloudId: number | undefined, nodes: MeshNode[]): Promise<TextKey | undefined> {
    const mesh = () => networkOf(cloudId);
    try {
      if (cloudId && isUnread(mesh())) await outcome(actions.getDevConfig, {meshCloudId: cloudId});
      // The server would list them as members, and nobody would tell them.
      if (!gatewaysInUse(mesh()).length) return 'NoGatewayAddNearBy';
      const groupAddress = await groupAddressIn(actions, mesh, group());
      await outcome(actions.cloudGroupAddNodes, {groupId: Number(group().id), groupAddress, nodes, isNoted: true});
    } catch (failure) {
      log.warn('The server has not added lights to a group:', failure);
      return 'NetworkLinkError';
    }
  }

  return {
    members,
    candidates,
    read,

    async add(lights: readonly MeshNode[]): Promise<void> {
      const view = () => viewOf(getState());
      const current = (node: MeshNode) => node;
      say('Adding', {ms: WORK_MS});
      /** the lights of each network */
      const joining = new Map<number | undefined, MeshNode[]>();
      /** those that stay outside, by the reason */
      const left = new Map<TextKey, MeshNode[]>();
      const leave = (why: TextKey, nodes: readonly MeshNode[]) => left.set(why, [...(left.get(why) ?? []), ...nodes]);
      for (const light of lights) {
        const mayAsk = knowsChannels(light) || !isCutOff(light.mid ?? view().mesh?.cloudId);
        const known = mayAsk && (await learnChannels({actions, view, current}, light));
        if (known) joining.set(known.mid, [...(joining.get(known.mid) ?? []), known]);
        else
          leave(mayAsk ? 'ChannelAmountGetFailedPleaseTryAgain' : 'AllGatewaysAreOfflineLightsCannotBeControlled', [
            light,
          ]);
      }
      const silent: MeshNode[] = [];
      for (const [networkId = view().mesh?.cloudId, nodes] of joining) {
        const why = await addIn(networkId, nodes);
        if (why) leave(why, nodes);
        else silent.push(...silentAmong(networkId, nodes));
      }
      const outside = [...left.values()].flat();
      if (outside.length < lights.length) await readAgain();
      const late = silent.length ? [`${someNames(silent)}: ${t('JoinsGroupWhenThereIsPower')}`] : [];
      const reasons = [...left].map(([why, nodes]) => `${someNames(nodes)}: ${t(why)}`);
      if (reasons.length) say('SomeAddFail', {isError: true, ms: NAMES_MS, more: [...reasons, ...late].join('; ')});
      else say('AddSuccess', late.length ? {ms: NAMES_MS, more: late[0]} : {});
    },

    async remove(light: MeshNode): Promise<void> {
      say('Removing', {ms: WORK_MS});
      try {
        await outcome(actions.cloudGroupRemoveNodes, {groupId: Number(group().id), nodes: [light]});
      } catch (failure) {
        log.warn('The server has not removed a light from its group:', failure);
        return say('SomeDeviceRemoveFromGroupFailed', {isError: true, about: light.n});
      }
      await readAgain();
      say('RemoveSuccessfully');
    },
  };
}
