/*
 * Checks the mesh description for a gateway against one node written out by hand as hex. The node
 * and a mesh record go through generateBleMeshCfg, and the nodes that come out are compared in
 * full, the head by the fields named here.
 */
import {expect, it} from 'vitest';
import type {MeshConfig, MeshNode} from '../common/records';
import {generateBleMeshCfg} from './gatewayConfig';

/** address FFFF; two elements: models 0000, 0001, 1000, 1300 and vendor model 8001 of company 02E5; then 1002 */
const composition = 'E502 3412 3031 6900 0300  0001 04 01 0000 0100 0010 0013 E502 0180  0201 01 00 0210'.replaceAll(
  ' ',
  '',
);
/**
 * Numbers stand low byte first: 3412 is read as pid 1234, 6900 as crpl 0069. The features 0300
 * have the two lowest bits set, which come out as relay and proxy.
 */
const nodeInfo = `FFFF0200${'11'.repeat(16)}2000${composition}`;

/**
 * The key of 22s differs from the 11s inside nodeInfo, so the expected deviceKey proves that it is
 * taken from the record.
 */
const node = {a: 0xffff, m: 'AA:BB', n: 'Lamp', k: '22'.repeat(16), i: nodeInfo, g: [0xc001, 0xc0ab]} as MeshNode;
/**
 * The empty record at index 0 would fail if `current` were not used as the index.
 */
const device = {
  current: 1,
  ndata: [
    {},
    {ivIndex: 3, c_client_config: {user_mesh_pwd: 'NETWORKKEY 00001', user_mesh_name: 'APP KEY 00000002'}},
  ] as MeshConfig[],
};

it('describes a mesh as a gateway reads it', () => {
  const {nodes, ...head} = generateBleMeshCfg({device, meshFetched: [node], meshName: 'Hall'});
  expect(head).toMatchObject({
    meshName: 'Hall',
    IVindex: 3,
    netKeys: [{key: '4E4554574F524B4B4559203030303031'}],
    appKeys: [{key: '415050204B4559203030303030303032'}],
    gateways: [],
  });
  const subscribe = ['C001', 'C0AB'];
  // 0000 is absent from the configured models but stays in the composition. The second element has
  // the address FFFF + 1, of which 16 bits remain: 0000.
  expect(nodes).toEqual([
    {
      deviceKey: node.k,
      configuration: {
        netKeys: ['0000'],
        appKeys: ['0000'],
        elements: [
          {
            elementIndex: 0,
            unicastAddress: 'FFFF',
            models: [
              {modelId: '0001', bind: [0]},
              {modelId: '1000', bind: [0], subscribe},
              {modelId: '1300', bind: [0], subscribe},
              {modelId: '02E58001', bind: [0]},
            ],
          },
          {elementIndex: 1, unicastAddress: '0000', models: [{modelId: '1002', bind: [0]}]},
        ],
      },
      composition: {
        cid: '02E5',
        pid: '1234',
        vid: '3130',
        crpl: '0069',
        features: {relay: true, proxy: true, friend: false, lpn: false},
        elements: [
          {elementIndex: 0, location: '0100', models: ['0000', '0001', '1000', '1300', '02E58001']},
          {elementIndex: 1, location: '0102', models: ['1002']},
        ],
      },
      IVindex: 0,
      sequenceNumber: 0,
      macAddress: 'AA:BB',
      nodeInfo,
      name: 'Lamp',
    },
  ]);
});

it('subscribes nothing for a node without groups', () => {
  const {nodes} = generateBleMeshCfg({device, meshFetched: [{...node, g: []}], meshName: ''});
  // Searching the text finds the key at any depth, so even an empty list would fail.
  expect(JSON.stringify(nodes)).not.toContain('subscribe');
});
