// The start of the app takes over what earlier runs have stored.

import type {EffectScene} from '../../common/effectRecords';
import {ndata2ValidMeshs} from '../../common/meshQueries';
import type {ClientConfig, MeshConfig} from '../../common/records';
import {getUnionedMscenes} from '../../common/scenes/lists';
import {config} from '../../configs/config';
import {soundFields} from '../slice';
import {isWithAccount, type LoginRecord} from '../user';
import type {DeviceCase} from './context';
import {asInteger, asList, asRecord, asRecords, isRecord} from './input';
import {pick, put, replaceAt} from './keep';
import {getBulbsShapeName, getNodeFashion} from './lightStringType';
import {inOneHouse} from './mergeMeshes';
import {mergeClaimed2Fetched} from './mergeNodes';
import {getNewCurrent} from './newCurrent';
import {withPhoneFields} from './phoneAddress';
import {soundRemovals} from './removals';
import {soundGroup, soundMeshes} from './soundMeshes';
import type {DeviceState, MeshAlarm, MeshNodeBulbsShape} from './state';

/** Taken over as they are. */
const restored = [
  'guid',
  'configDate',
  'configHeads',
  'configHistory',
  'filesRead',
  'ordersObeyed',
  'nodesLocationMap',
  'msceneIdsFavorite',
  'msceneIdSelected',
  'sceneCadenceOn',
  'sceneFavoriteOn',
  'lightStringType',
] as const satisfies readonly (keyof DeviceState)[];

const soundScenes = (mscenes: unknown) =>
  Object.fromEntries(
    Object.entries(asRecord(mscenes)).map(([category, scenes]) => [category, asRecords(scenes) as EffectScene[]]),
  );

export const readBack: DeviceCase<'GET_REDUCER_FROM_ASYNC_STORAGE'> = (state, {payload}) => {
  const {device, user} = asRecord<{device: unknown; user: unknown}>(payload);
  const stored = asRecord<DeviceState>(device);
  const isCloudLogin = isWithAccount(asRecord<{secret: LoginRecord | null}>(user).secret);
  const meshes = asRecords<MeshConfig>(stored.ndata);
  const names = new Set(meshes.map((mesh) => asRecord<ClientConfig>(mesh.c_client_config).name));
  // Those that nobody knows the names of are had again with the first one.
  if (meshes.some(({sn}) => sn)) names.add('');
  const ready = {
    ...state,
    ...soundFields(pick(stored, ['formerSnos']), state),
    // One that has been had again is no longer lost.
    lostNetworks: (asList(stored.lostNetworks) ?? []).filter((name) => typeof name === 'string' && !names.has(name)),
    removals: soundRemovals(stored.removals),
    gotReducerFromAsyncStorage: true,
    isCloudLogin,
    nodeFashion: getNodeFashion(),
  };
  const sound = soundMeshes(stored.ndata);
  // Earlier versions of the app have left houses apart that had come together.
  let ndata = config.ipfsBackend ? inOneHouse(sound) : sound;
  if (!ndata.length) return ready;

  const place = typeof stored.current === 'number' ? stored.current : 0;
  const mesh = ndata[place];
  if (mesh) {
    const {nodes} = mergeClaimed2Fetched({nodesClaimed: [], nodesFetched: mesh.b_virtual_screens});
    ndata = replaceAt(ndata, place, withPhoneFields(put(mesh, 'b_virtual_screens', nodes)));
  }
  const {newCurrent, newMeshGroupSelected} = getNewCurrent({
    ndata,
    // Server and login are not known yet: they are stored with another slice.
    meshs: [
      // The login is the same as before, so whatever was open stays open.
      ...(isCloudLogin && ndata[place]?.sn ? [ndata[place]] : []),
      ...ndata2ValidMeshs({ndata, isCareCreateType: config.displayMeshMutexByCreateType, isCloudLogin}),
    ],
    before: mesh,
    oldMeshGroupSelected: isRecord(stored.meshGroupSelected)
      ? soundGroup(stored.meshGroupSelected)
      : state.meshGroupSelected,
  });
  return {
    ...ready,
    ...soundFields(pick(stored, restored), state),
    // Where there is no server, nobody else would know that others lack these edits.
    needSave: state.needSave || (!!config.ipfsBackend && stored.needSave === true),
    devicesCount: asInteger(stored.num),
    ndata,
    current: newCurrent,
    meshGroupSelected: newMeshGroupSelected,
    meshAlarm: stored.meshAlarm ? (asRecords(stored.meshAlarm) as MeshAlarm[]) : state.meshAlarm,
    bulbsShape: stored.bulbsShape ? (asRecords(stored.bulbsShape) as MeshNodeBulbsShape[]) : state.bulbsShape,
    mscenes: getUnionedMscenes(soundScenes(stored.mscenes)),
    bulbsShapeName: getBulbsShapeName({oldBulbsShapeName: stored.bulbsShapeName ?? state.bulbsShapeName}),
    contextIs3d: stored.contextIs3d === true || state.contextIs3d,
    shapeIs2d: stored.shapeIs2d === true || state.shapeIs2d,
    nodeSelected: undefined,
  };
};
