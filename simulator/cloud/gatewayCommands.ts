// Commands to lamps, on their way through the gateways.

import {writeFields} from '../../app/mesh/packets/fields';
import {vorentaPackets} from '../../app/mesh/packets/vorenta';
import {sleepMs} from '../../app/utils/timing';
import {type Cloud, lightsIn} from './cloud';
import {areSame, shownLevels} from './readings';
import {areaStatus} from './records';
import {refuse} from './refusal';
import {type Area, fitRatios, type Group, type Node} from './state';

/** Fields that are absent stay as they are. */
interface Change {
  onOff?: boolean;
  /**
   * withPower turns {level: 30} into onOff true, but leaves onOff open for level 0. An explicit
   * onOff wins over both.
   */
  level?: number;
  levels?: number[];
  /**
   * null is a value of its own: it replaces a stored time, and the message is then written without
   * one.
   */
  transitionTime?: number | null;
}

/** Whoever asks for some light wants the lamps on. */
const withPower = ({onOff, ...change}: Change): Change => ({
  ...change,
  onOff: onOff ?? (change.level ? true : undefined),
});

const ALL_NODES = 0xffff;
const {VD_NODE_LEVELS_SET} = vorentaPackets;

const levelsMessage = (levels: number[], transitionTime?: number | null) => ({
  opcode: VD_NODE_LEVELS_SET.opcode,
  params: writeFields(VD_NODE_LEVELS_SET.request, {levels, transitionMs: transitionTime ?? undefined}),
});

/** Remembers what a lamp will show, or takes it over when it shows that already. */
function expect(node: Node, level: number, levels: number[]) {
  const wanted = {level, levels};
  // Only a lit lamp that already shows the same takes the values over at once. Otherwise its level
  // and levels stay untouched and the new pair waits in wanted.
  if (node.onOff && areSame(shownLevels(node), shownLevels(wanted))) Object.assign(node, wanted);
  else node.wanted = wanted;
}

/**
 * What the change leaves out comes from the node. The refusal stands before the first assignment,
 * so an offline gateway leaves the node as it was.
 */
export function controlLight(cloud: Cloud, node: Node, change: Change) {
  const {onOff = node.onOff, level = node.level, levels = node.levels} = withPower(change);
  if (!cloud.gateways.reaches(node.networkId)) refuse('The gateway of this light is offline.', 409);
  if (change.transitionTime !== undefined) node.transitionTime = change.transitionTime;
  const ratios = fitRatios(levels, node.levels.length);
  // Off is sent as level 0 but not remembered as a level. With node.level at 60, {onOff: false}
  // sends darkness and skips expect, so 60 is still there for the next {onOff: true}.
  const shown = shownLevels({level: onOff ? level : 0, levels: ratios});
  if (onOff) expect(node, level, ratios);
  cloud.gateways.send(node.networkId, levelsMessage(shown, node.transitionTime), node.address);
  cloud.changed();
}

function pushGroup({push}: Cloud, {id, projectId, onOff, level, chnCfg, transitionTime}: Group) {
  push.report(projectId, 'groupStatus', {groupId: id, onOff, level, levels: chnCfg.chn, transitionTime});
}

/**
 * Stores and reports the change but sends nothing to the lamps; controlGroup adds that step.
 */
export function changeGroup(cloud: Cloud, group: Group, {onOff, level, levels, transitionTime}: Change) {
  // Compared with undefined because false, 0 and null are real values here.
  if (onOff !== undefined) group.onOff = onOff;
  if (level !== undefined) group.level = level;
  if (levels) group.chnCfg.chn = fitRatios(levels, group.chnCfg.chn.length);
  if (transitionTime !== undefined) group.transitionTime = transitionTime;
  cloud.changed();
  pushGroup(cloud, group);
}

/** One message a channel count and network, so that the lamps act together. */
function sendToGroup(cloud: Cloud, group: Group, lights: Node[]) {
  const {onOff, level, chnCfg, transitionTime, isAllGroup, addresses} = group;
  const sent = new Set<string>();
  for (const node of lights) {
    const count = node.levels.length;
    const ratios = fitRatios(chnCfg.chn, count);
    // Stands before the skip below, since every lamp needs its expected values even when its
    // message has gone out already.
    if (onOff) expect(node, level, ratios);
    // Three lamps with 2 channels and one with 1 channel in network 7 give the kinds "7 2" and "7
    // 1", so two messages instead of four.
    const kind = `${node.networkId} ${count}`;
    if (sent.has(kind)) continue;
    sent.add(kind);
    const message = levelsMessage(shownLevels({level: onOff ? level : 0, levels: ratios}), transitionTime);
    cloud.gateways.send(node.networkId, message, isAllGroup ? ALL_NODES : addresses[node.networkId]);
  }
}

const canReach = (cloud: Cloud, group: Group) =>
  lightsIn(cloud, group).some(({networkId}) => cloud.gateways.reaches(networkId));

/** Fails only when no lamp at all can be reached. */
export function controlGroup(cloud: Cloud, group: Group, change: Change) {
  const lights = lightsIn(cloud, group);
  if (!lights.length) refuse('There is no light in this group.', 409);
  // Lamps behind an offline gateway are left out of sendToGroup, so they do not get expected
  // values for a command they never heard.
  const reached = lights.filter(({networkId}) => cloud.gateways.reaches(networkId));
  if (!reached.length) refuse('The gateways of this group are offline.', 409);
  // Must come before sendToGroup, which reads the merged values from the group and not from the
  // change.
  changeGroup(cloud, group, withPower(change));
  sendToGroup(cloud, group, reached);
}

export function pushArea(cloud: Cloud, projectId: number, area: Area) {
  cloud.push.report(projectId, 'areaStatus', {areaId: area.id, ...areaStatus(area)});
}

/** The groups follow one after the other, as the area's interval says. */
async function controlGroups(cloud: Cloud, groups: Group[], change: Change, interval: number) {
  for (const group of groups) {
    // Asked again for each group, because a gateway may go during the pauses. Without it
    // controlGroup would refuse, which would end the loop for the groups that follow.
    if (canReach(cloud, group)) controlGroup(cloud, group, change);
    await sleepMs(interval);
  }
}

export function controlArea(cloud: Cloud, projectId: number, area: Area, change: Change) {
  // The groups take their turns in the order of the state, not in that of groupIds.
  const groups = cloud.state.groups.filter(({id}) => area.groupIds.includes(id));
  if (!groups.some((group) => canReach(cloud, group))) refuse('The gateways of this area are offline.', 409);
  const {
    onOff = area.onOff,
    level = area.level,
    levels = area.chnCfg.chn,
    transitionTime = area.transitionTime,
  } = withPower(change);
  // The spread keeps the limits in chnCfg and replaces only the channel values.
  Object.assign(area, {onOff, level, transitionTime, chnCfg: {...area.chnCfg, chn: levels}});
  cloud.changed();
  pushArea(cloud, projectId, area);
  // Not awaited, so the request does not last as long as all the intervals. The groups get the
  // bare change, not the area's merged values, and so keep their own settings for whatever it
  // leaves out.
  void controlGroups(cloud, groups, change, area.groupIntervalTime);
}
