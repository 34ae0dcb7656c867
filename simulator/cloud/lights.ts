import {writeFields} from '../../app/mesh/packets/fields';
import {vorentaPackets} from '../../app/mesh/packets/vorenta';
import {groupsOf, isLight, nodeOf, nodesOf} from './cloud';
import {anyText, changes, flag, id, list, optional, percent, text, whole} from './fields';
import {controlLight} from './gatewayCommands';
import {contains, pageOf, pages} from './groups';
import {modelOf} from './readings';
import {lightRecord, statusOf} from './records';
import {refuse} from './refusal';
import {type Routes, route} from './route';

const {VD_NODE_BLINK} = vorentaPackets;
const ALREADY_BLINKS = 13;
const DEFAULT_PAGE = 20;

export const lightRoutes: Routes = {
  lightListRequest: route(
    {
      ...pages,
      networkId: optional(id),
      groupId: optional(id),
      keyword: optional(anyText),
      lightStatus: optional(text),
      baseModel: optional(text),
      /** false: only those in no group */
      groupedFlag: optional(flag),
      excludedGroupIds: optional(list(id)),
    },
    (query, {cloud, account}) => {
      const groups = groupsOf(cloud, account);
      const within = (isMeant: (groupId: number) => boolean) =>
        new Set(groups.filter((group) => isMeant(group.id)).flatMap(({lightIds}) => lightIds));
      const all = groups.find(({isAllGroup}) => isAllGroup);
      const wanted = query.groupId && query.groupId !== all?.id ? within((each) => each === query.groupId) : undefined;
      const excluded = within((each) => query.groupedFlag === false || Boolean(query.excludedGroupIds?.includes(each)));
      const lights = nodesOf(cloud, account).filter(
        (node) =>
          isLight(node) &&
          (!query.networkId || node.networkId === query.networkId) &&
          (!wanted || wanted.has(node.id)) &&
          !excluded.has(node.id) &&
          (contains(node.name, query.keyword) || contains(node.sn, query.keyword?.replaceAll(':', ''))) &&
          (!query.lightStatus || statusOf(cloud, node) === query.lightStatus) &&
          (!query.baseModel || modelOf(node) === query.baseModel),
      );
      const page = pageOf(lights, query.page, query.pageSize ?? DEFAULT_PAGE);
      return {count: lights.length, rows: page.map((node) => lightRecord(cloud, node))};
    },
  ),

  lightCtrlRequest: route({lightId: id, ...changes}, ({lightId, ...change}, {cloud, account}) =>
    controlLight(cloud, nodeOf(cloud, account, lightId, 'light'), change),
  ),

  lightBlinkRequest: route(
    {lightId: id, period: whole(1, 0xffff), dutyCycle: percent, count: whole(1, 0xffff)},
    async ({lightId, ...blink}, {cloud, account}) => {
      const {networkId, address} = nodeOf(cloud, account, lightId, 'light');
      const message = {opcode: VD_NODE_BLINK.opcode, params: writeFields(VD_NODE_BLINK.request, blink)};
      const [status] = (await cloud.gateways.ask(networkId, message, address)) ?? [];
      if (status === ALREADY_BLINKS) refuse('The light does already blink.', 409);
      if (status !== 0) refuse('The light cannot be reached.', 409);
    },
  ),
};
