// What is asked of single devices.

import {profileOfCloud} from '../../app/common/driverProfile';
import {mergeBySrcKeepMaxSno} from '../../app/common/snoEntries';
import {writeDriverProfile} from '../../app/mesh/packets/driverProfile';
import {readFields, writeFields} from '../../app/mesh/packets/fields';
import {vorentaPackets} from '../../app/mesh/packets/vorenta';
import {nodeOf, nodesOf} from './cloud';
import {address, changes, chnCfg, id, list, optional, record, serial, snos, text, type Values} from './fields';
import {pushNodes} from './news';
import {profileField} from './profile';
import {detailRecord} from './records';
import {found, refuse} from './refusal';
import {removeNode} from './registration';
import {type LoggedIn, type Routes, route} from './route';
import {fitRatios, type Node, type NodeType} from './state';

const update = {
  name: optional(text),
  chnCfg: optional(chnCfg),
  profileCfg: optional(profileField),
  ...changes,
};

function change({cloud}: LoggedIn, node: Node, {levels, ...given}: Partial<Values<typeof update>>) {
  Object.assign(node, given);
  const ratios = levels ?? given.chnCfg?.chn;
  // The lamp itself has told how many channels it has.
  if (ratios) node.levels = cloud.heard.has(node.id) ? fitRatios(ratios, node.levels.length) : ratios;
  cloud.changed();
  pushNodes(cloud, [node]);
}

const gatewayWith = ({cloud, account}: LoggedIn, gatewaySN: string) =>
  found(
    nodesOf(cloud, account).find(({type, sn}) => type === 'gateway' && sn === gatewaySN),
    'gateway',
  );

const {VD_NODE_REBOOT, VD_NODE_PROFILE_CFG_SET, VD_NODE_RPL_GET} = vorentaPackets;

function reboot({cloud}: LoggedIn, node: Node) {
  if (!cloud.gateways.reaches(node.networkId)) refuse('The gateway of this device is offline.', 409);
  cloud.gateways.send(node.networkId, {opcode: VD_NODE_REBOOT.opcode, params: []}, node.address);
}

const rebootAll = (type: NodeType) =>
  route({deviceIds: list(id)}, ({deviceIds}, call) => {
    const nodes = deviceIds.map((deviceId) => nodeOf(call.cloud, call.account, deviceId, type));
    for (const node of nodes) reboot(call, node);
  });

export const nodeRoutes: Routes = {
  lightUpdateRequest: route({lightId: id, ...update}, ({lightId, ...given}, call) =>
    change(call, nodeOf(call.cloud, call.account, lightId, 'light'), given),
  ),
  sensorUpdateRequest: route({sensorId: id, name: optional(text)}, ({sensorId, ...given}, call) =>
    change(call, nodeOf(call.cloud, call.account, sensorId, 'sensor'), given),
  ),
  gatewayUpdateRequest: route(
    {gatewayId: optional(id), gatewaySN: optional(serial), name: optional(text), snos: optional(snos)},
    ({gatewayId, gatewaySN, name, snos: entries}, call) => {
      const gateway = gatewayId
        ? nodeOf(call.cloud, call.account, gatewayId, 'gateway')
        : gatewayWith(call, gatewaySN ?? '');
      if (entries) gateway.snos = mergeBySrcKeepMaxSno(gateway.snos ?? [], entries);
      if (name) gateway.name = name;
      call.cloud.changed();
    },
  ),
  gatewayDeleteRequest: route({gatewaySN: serial}, ({gatewaySN}, call) =>
    removeNode(call.cloud, gatewayWith(call, gatewaySN)),
  ),

  lightDetailRequest: route({lightId: id}, ({lightId}, {cloud, account}) =>
    detailRecord(cloud, nodeOf(cloud, account, lightId, 'light')),
  ),
  sensorDetailRequest: route({sensorId: id}, ({sensorId}, {cloud, account}) =>
    detailRecord(cloud, nodeOf(cloud, account, sensorId, 'sensor')),
  ),
  flexModuleDetailRequest: route({deviceId: id}, ({deviceId}, {cloud, account}) =>
    detailRecord(cloud, nodeOf(cloud, account, deviceId, 'flexModule')),
  ),
  gatewayDetailRequest: route({gatewayId: id}, ({gatewayId}, {cloud, account}) =>
    detailRecord(cloud, nodeOf(cloud, account, gatewayId, 'gateway')),
  ),

  lightRebootRequest: rebootAll('light'),
  sensorRebootRequest: rebootAll('sensor'),
  flexModuleRebootRequest: rebootAll('flexModule'),
  gatewayRebootRequest: route({gatewayId: id}, ({gatewayId}, call) =>
    reboot(call, nodeOf(call.cloud, call.account, gatewayId, 'gateway')),
  ),

  lightProfileCfgRequest: route({lightId: id}, ({lightId}, {cloud, account}) => {
    const {sn, profileCfg} = nodeOf(cloud, account, lightId, 'light');
    if (!profileCfg) refuse('This light has not told its profile yet.', 409);
    return {id: lightId, sn, profileCfg};
  }),
  lightsProfileCfgUpdateRequest: route(
    {items: list(record({lightIds: list(id), profileCfg: profileField}))},
    async ({items}, {cloud, account}) => {
      for (const {lightIds, profileCfg} of items) {
        const params = writeDriverProfile(profileOfCloud(profileCfg)) ?? refuse('A driver knows no such profile.');
        for (const node of lightIds.map((lightId) => nodeOf(cloud, account, lightId, 'light'))) {
          const message = {opcode: VD_NODE_PROFILE_CFG_SET.opcode, params};
          const status = await cloud.gateways.ask(node.networkId, message, node.address);
          if (!status || status.some((byte) => byte !== 0)) refuse(`${node.name} did not take the profile.`, 409);
          node.profileCfg = profileCfg;
          cloud.changed();
        }
      }
    },
  ),

  /** The node itself tells the number that it has come to. */
  snoReadRequest: route({gatewaySN: serial, unicastAddress: address}, async ({gatewaySN, unicastAddress}, call) => {
    const {networkId} = gatewayWith(call, gatewaySN);
    const message = {
      opcode: VD_NODE_RPL_GET.opcode,
      params: writeFields(VD_NODE_RPL_GET.request, {src: unicastAddress}),
    };
    const params = await call.cloud.gateways.ask(networkId, message, unicastAddress);
    if (!params) return refuse('The gateway cannot reach this device.', 409);
    return {sequenceNumber: readFields(VD_NODE_RPL_GET.reply, params).sno};
  }),
};
