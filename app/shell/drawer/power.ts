// What the power button of the drawer shows, and whom it switches.

import {getMeshAddresses4Par} from '../../common/addressQueries';
import type {LightStringType} from '../../common/lightStringCategories';
import type {MeshModule} from '../../common/meshModule';
import type {MeshGroup, MeshNode} from '../../common/records';
import {config} from '../../configs/config';
import type {MeshNodeOnline} from '../../store/device/state';

export interface Selection {
  /** the valid nodes of the current mesh */
  nodes: readonly MeshNode[];
  online: readonly MeshNodeOnline[];
  nodeSelected?: MeshNode;
  groupSelected?: MeshGroup;
}

export type Power = 'on' | 'some' | 'off';

export function powerOf({nodes, online, nodeSelected, groupSelected}: Selection): Power {
  if (nodeSelected) return online.some(({macAddress, isOn}) => macAddress === nodeSelected.m && isOn) ? 'on' : 'off';
  if (!groupSelected || !nodes.length) return 'off';
  const lit = nodes.filter(({m}) => online.some((entry) => entry.macAddress === m && entry.isOn && entry.isOnline));
  return lit.length === nodes.length ? 'on' : lit.length ? 'some' : 'off';
}

type Command = Parameters<MeshModule['changePower']>[0];

/** The commands in their order; without any, there is nobody to switch. More than one want time between them. */
export function powerCommands(
  {nodes, online, nodeSelected, groupSelected}: Selection,
  driver: MeshModule,
  isOn: boolean,
  lightStringType: string,
): Command[] {
  const value = isOn ? driver.NODE_STATUS_ON : driver.NODE_STATUS_OFF;
  const parVer = driver.PAR_VER_useAddressesInsteadOfGroup;
  const toNode = ({a, t}: MeshNode) => ({meshAddress: a, meshAddresses: [a], value, type: t, parVer});

  const single = nodes.find(({a}) => a === nodeSelected?.a);
  if (single) return [toNode(single)];
  const [first] = nodes;
  if (!groupSelected || !first) return [];

  const all = driver.defaultAllGroupAddress;
  if (driver.useAddressesInsteadOfGroup && all !== undefined) {
    const meshAddresses = config.allowControlAllProductCategory
      ? []
      : getMeshAddresses4Par({
          groupSelected,
          lightStringType: lightStringType as LightStringType,
          meshModule: driver,
          nodeSelected,
          nodesFetched: [...nodes],
        });
    return [{meshAddress: all, meshAddresses, value, type: first.t, parVer}];
  }
  const isEverybody = groupSelected.is_all_group && all !== undefined;
  if (!config.swGroup || groupSelected.is_cascaded || isEverybody) {
    return [{meshAddress: isEverybody ? all : groupSelected.group_address, value, type: first.t}];
  }
  return nodes.filter(({m}) => online.some((entry) => entry.macAddress === m && entry.isOnline)).map(toNode);
}
