/*
 * Builds one small mesh of sample nodes and checks how the tab lists and describes it. The first
 * test runs the mesh through `devicesOf`, then searches the result by name part and by MAC. The
 * table then takes single nodes with a server entry through `stateOf` and on through `dotOf`, so a
 * state and its dot are checked together.
 */
import {expect, test} from 'vitest';
import {withNamePart} from '../../../common/nodeFilters';
import {modelOf} from '../../../common/nodeKinds';
import type {MeshConfig, MeshNode} from '../../../common/records';
import {sampleNode} from '../../../store/device/sampleMesh';
import type {MeshNodeOnline} from '../../../store/device/state';
import {devicesOf, dotOf, stateOf} from './deviceList';

const lamp = sampleNode(1, {n: 'Café left'});
const sensor = sampleNode(2, {t: 32});
/**
 * With `t` 48 an empty `p` means still to be configured, and so does `p.t` 48 in the table below;
 * with `p.t` 1 the module sorts among the lights.
 */
const moduleToConfigure = sampleNode(3, {t: 48, p: {}});
const moduleWithLight = sampleNode(4, {t: 48, p: {t: 1}});
const oldLamp = sampleNode(5, {t: 0xff00});
const gone = sampleNode(6, {s: 2});
const gateway = sampleNode(7, {t: 0xff40, p: {t: 67}, n: 'Gateway'});
const goneGateway = sampleNode(8, {t: 0xff40, s: 2});

/**
 * The module to configure stands last here on purpose: only sorting can bring it up to second
 * place.
 */
const mesh = {
  b_virtual_screens: [lamp, moduleWithLight, sensor, oldLamp, gone, moduleToConfigure],
  gateways: [gateway, goneGateway],
} as MeshConfig;

test('what wants attention is listed before the lights, and nothing that has left', () => {
  const devices = devicesOf(mesh);
  expect(devices).toEqual([gateway, moduleToConfigure, sensor, lamp, moduleWithLight, oldLamp]);
  // The leading space and the other case must not matter.
  expect(withNamePart(devices, ' CAFé')).toEqual([lamp]);
  // As it stands on the lamp, and in its code.
  for (const code of [lamp.m, lamp.m.replaceAll(':', ''), ` ${lamp.m.replaceAll(':', '-').toLowerCase()} `])
    expect(withNamePart(devices, code), code).toEqual([lamp]);
  expect([gateway, lamp, oldLamp].map(modelOf)).toEqual(['GW_VELK_ESC1', 'QM_T7_D2LX', '']);
});

// A failure counts only while the device is online, so `isFailure` alone still gives `offline`.
test.each<[string, MeshNode, MeshNodeOnline | undefined, string, string]>([
  ['a lamp', lamp, undefined, 'offline', 'offline'],
  ['a lamp', lamp, {isOnline: true}, 'online', 'online'],
  ['a lamp', lamp, {isOnline: true, isFailure: true}, 'fault', 'failed'],
  ['a lamp', lamp, {isFailure: true}, 'offline', 'offline'],
  ['a new gateway', gateway, undefined, 'silent', 'failed'],
  ['a gateway', gateway, {isConfiged: true}, 'offline', 'offline'],
  ['a gateway', gateway, {isOnline: true}, 'online', 'online'],
  ['a module without work', moduleToConfigure, {isOnline: true}, 'toConfigure', 'failed'],
  ['a module that was just claimed', sampleNode(9, {t: 48, p: {t: 48}}), undefined, 'toConfigure', 'failed'],
])('%s of which the server says %j is shown as it is', (_, node, entry, state, dot) => {
  expect([stateOf(node, entry), dotOf[stateOf(node, entry)]]).toEqual([state, dot]);
});
