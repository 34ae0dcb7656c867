// The list of meshes as a whole: what the server lists, which mesh is current, names, locks and deletions.

import type {CloudNetwork} from '../../common/cloudRecords';
import {isSameNetwork, networkKey, placeOfNetwork} from '../../common/networkKey';
import type {MeshConfig} from '../../common/records';
import {toldSno} from '../../common/snoEntries';
import {config} from '../../configs/config';
import {eventEmitter} from '../../utils/eventEmitter';
import {say} from '../../utils/say';
import type {DataOf} from '../carried';
import {isWithAccount} from '../user';
import {historyAfter} from './configHistory';
import type {DeviceCase, DeviceCases} from './context';
import {handOver} from './handOver';
import {initialDeviceState} from './initialState';
import {asRecord, asRecords} from './input';
import {mapKeep, patch, pick, put, replaceAt, sameValue} from './keep';
import {changeCurrentMesh, currentMesh, isOwn, validMeshes} from './meshes';
import {isUsable, keyOfRow, newMeshFromNetwork, updatedFromNetwork} from './networkMesh';
import {getNewCurrent} from './newCurrent';
import {withPhoneFields} from './phoneAddress';
import {keptMeshes, noteSnos, withoutTwins} from './refresh';
import {withServersApart} from './serversApart';
import {takeFollowed, takeShared} from './sharedMeshes';
import {soundMeshes} from './soundMeshes';
import {unsureDeletions} from './unsureDeletions';

/**
 * Under a local registration the phone itself has made the first mesh. Keys that are there already may exist nowhere
 * else, so every mesh that has them stays.
 */
const register: DeviceCase<'REGISTER'> = (state, {payload}) => {
  const made = soundMeshes(payload?.ndata);
  if (!made.length || !(config.configDevLocal1st || config.ipfsBackend)) return state;
  const others = state.ndata.filter(({id}) => !made.some((mesh) => mesh.id === id));
  const first = made.map(
    (mesh) => state.ndata.find(({id, c_client_config: own}) => id === mesh.id && own?.user_mesh_pwd) ?? mesh,
  );
  // The login page registers at once, and nobody has read by then which networks are lost.
  const {lostNetworks, formerSnos} = state;
  const ndata = [...first, ...others];
  return {...initialDeviceState(), gotReducerFromAsyncStorage: true, ndata, lostNetworks, formerSnos};
};

const justReplaceMeshSetting: DeviceCase<'JUST_REPLACE_MESH_SETTING'> = (state, context) => {
  const {ndata, meshGroupSelected: oldMeshGroupSelected} = state;
  const {newCurrent, newMeshGroupSelected} = getNewCurrent({
    ndata,
    meshs: validMeshes(ndata, state),
    before: currentMesh(state),
    oldMeshGroupSelected,
  });
  const mesh = ndata[newCurrent];
  if (!mesh) return state;
  handOver(state, context, {mesh, meshAddressOfApp: mesh.meshAddressOfApp || config.meshAddressMinApp});
  return patch(state, {current: newCurrent, meshGroupSelected: newMeshGroupSelected});
};

/** Each way of control offers networks of its own, and each account: what the former one had open is open no more. */
const login: DeviceCase<'LOGIN' | 'LOGIN_CODE' | 'CHECK_LOGIN' | 'SAVE_LOGIN'> = (state, {payload}) => {
  const secret = payload?.secret;
  if (!secret) return state;
  const next = put(state, 'isCloudLogin', isWithAccount(secret));
  const {ndata} = next;
  const meshs = validMeshes(ndata, next);
  const mesh = currentMesh(next);
  if (!mesh || meshs.includes(mesh)) return next;
  const {newCurrent, newMeshGroupSelected} = getNewCurrent({ndata, meshs, before: undefined});
  return patch(next, {current: newCurrent, meshGroupSelected: newMeshGroupSelected});
};

const pickMesh: DeviceCase<'SAVE_DEVICE_PICKER_INDEX'> = (state, context) => {
  const {payload: current = -1} = context;
  const picked = state.ndata[current];
  if (!picked) return state;
  const meshAddressOfApp = picked.meshAddressOfApp || config.meshAddressMinApp;
  const mesh = withPhoneFields(
    patch(picked, {meshSnoOfApp: picked.meshSnoOfApp ?? toldSno(picked.snos, meshAddressOfApp)}),
  );
  const ndata = replaceAt(state.ndata, current, mesh);
  if (mesh.sn) handOver(state, context, {mesh});
  return {...state, current, ndata};
};

/** Nobody should take the network that opens in its place for it. */
const TOLD_MS = 5000;

const isNamed = ({id, netKey}: CloudNetwork) => !!id || !!netKey;

const updateDevices: DeviceCase<'UPDATE_DEVICES'> = (given, {payload, data, after, since}) => {
  const {ndata: meshes, num} = asRecord(payload);
  const shared = soundMeshes(meshes);
  // A count comes with lists that this phone has made itself.
  if (shared.length) {
    if (data?.followed) {
      return takeFollowed(given, shared, {base: data.base && soundMeshes(data.base), followed: data.followed});
    }
    return takeShared(num === undefined ? given : {...given, needSave: false}, shared);
  }
  const rows = payload?.data?.rows;
  const listed = asRecords(rows);
  // An empty list says that the account has no network; a list of rubbish says nothing.
  if (!Array.isArray(rows) || (rows.length && !listed.some(isNamed))) return given;
  const ids = new Set(listed.map(({id}) => id));
  const keys = new Set(listed.map(keyOfRow));
  // The answer knows nothing of what was made or deleted since the question.
  const then = since?.device.ndata ?? given.ndata;
  const isMade = (key: string) => placeOfNetwork(then, key) < 0 && placeOfNetwork(given.ndata, key) >= 0;
  const isDeleted = (key: string) => placeOfNetwork(then, key) >= 0 && placeOfNetwork(given.ndata, key) < 0;
  const state = put(given, 'ndata', withServersApart(given.ndata, new Set(listed.filter(isUsable).map(keyOfRow))));
  // The key tells a network, also when its server has got another address.
  const {ndata, formerSnos} = keptMeshes(
    {...state, ndata: withoutTwins(state.ndata)},
    (mesh) =>
      keys.has(networkKey(mesh)) ||
      (isOwn(mesh) && (!mesh.cloudId || ids.has(mesh.cloudId))) ||
      isMade(networkKey(mesh)),
  );
  for (const row of listed.filter(isUsable)) {
    const counts = pick(row, ['lightTotalCnt', 'lightOnlineCnt', 'lightFaultyCnt']);
    const place = placeOfNetwork(ndata, keyOfRow(row));
    if (place < 0 && isDeleted(keyOfRow(row))) continue;
    if (place < 0) ndata.push(patch(newMeshFromNetwork(row, ndata, state), counts));
    else ndata[place] = patch(updatedFromNetwork(ndata[place], row), counts);
  }
  const needSave = !sameValue(ndata, given.ndata);
  const before = currentMesh(state);
  // The mesh itself, not its place: another may stand there now.
  const {newCurrent} = getNewCurrent({ndata, meshs: validMeshes(ndata, state), before});
  const open = currentMesh(given);
  const isOfOtherServer = !!before && !isOwn(before);
  if (open?.sn && isOwn(open) && (isOfOtherServer || placeOfNetwork(ndata, networkKey(open)) < 0)) {
    after(() => {
      eventEmitter.emit('NetworkGone', networkKey(open));
      if (isOfOtherServer) return;
      const why = unsureDeletions.take(open) ? 'Deleted' : 'NetworkDeletedElsewhere';
      say(why, {about: open.c_client_config.name, ms: TOLD_MS});
    });
  }
  return {
    ...state,
    current: newCurrent,
    ndata: needSave ? ndata : given.ndata,
    formerSnos,
    needSave,
    pids: [...new Set(listed.flatMap(({pid}) => pid ?? []))],
  };
};

const getDevices: DeviceCase<'GET_DEVICES'> = (state, {payload}) => {
  const more = soundMeshes(payload?.ndata);
  return more.length ? {...state, ndata: [...state.ndata, ...more]} : state;
};

/** Servers count alike. Without a login the network may still be that of the last one. */
const changeByCloudId =
  <T extends 'PUT_MESH_NAME' | 'SET_MESH_NO_EDITABLE'>(
    change: (mesh: MeshConfig, data: Partial<DataOf<T>>) => MeshConfig,
  ): DeviceCase<T> =>
  (state, {data: request}) => {
    const called = request.cloudId ? state.ndata.filter(({cloudId}) => cloudId === request.cloudId) : [];
    const meant = called.find(isOwn) ?? called[0];
    return put(
      state,
      'ndata',
      mapKeep(state.ndata, (mesh) => (mesh === meant ? change(mesh, request) : mesh)),
    );
  };

const putMeshName = changeByCloudId<'PUT_MESH_NAME'>((mesh, {name}) =>
  patch(mesh, {c_client_config: patch(mesh.c_client_config, name ? {name} : {}), uploadName: undefined}),
);
const setMeshNoEditable = changeByCloudId<'SET_MESH_NO_EDITABLE'>((mesh, {noEditable}) => patch(mesh, {noEditable}));

const delMeshConfig: DeviceCase<'DEL_MESH_CONFIG'> = (state, context) => {
  const {mesh: asked} = context.data;
  const place = state.ndata.findIndex((mesh) => mesh.sn && isSameNetwork(mesh, asked as MeshConfig));
  if (place < 0 || state.ndata.length < 2) return state;
  const {cloudId} = state.ndata[place];
  const isUntold = cloudId && !state.isCloudLogin;
  const ndata = isUntold
    ? replaceAt(state.ndata, place, {...state.ndata[place], uploadDeletion: true})
    : state.ndata.filter((_, i) => i !== place);
  const chosen = getNewCurrent({
    ndata,
    meshs: validMeshes(ndata, state),
    before: place === state.current ? undefined : currentMesh(state),
    oldMeshGroupSelected: state.meshGroupSelected,
  });
  if (chosen.newNeedReplaceMeshSetting) handOver(state, context, {mesh: ndata[chosen.newCurrent]});
  return {
    ...state,
    ndata,
    formerSnos: noteSnos(state.formerSnos, [state.ndata[place]]),
    current: chosen.newCurrent,
    meshGroupSelected: chosen.newMeshGroupSelected,
  };
};

const delGateway: DeviceCase<'DEL_GATEWAY'> = (state, {data}) => {
  const {gatewaySN} = data;
  const ndata = changeCurrentMesh(state, (mesh) => {
    const gone = gatewaySN ? mesh.gateways?.find(({sn}) => sn === gatewaySN) : undefined;
    return gone ? {...mesh, gateways: mesh.gateways.filter((gateway) => gateway !== gone)} : mesh;
  });
  return put(state, 'ndata', ndata);
};

/** What was edited while the meshes were on their way waits for the next time. */
const configDev: DeviceCase<'CONFIG_DEV'> = (state, {data}) => {
  const {saved = state.ndata, mark, follows} = data;
  const next = patch(state, {needSave: state.needSave && saved !== state.ndata});
  // What was taken up meanwhile has gone apart from it: the two come together when the file is read.
  if (!mark || follows !== state.configHistory) return next;
  return {...next, configHeads: [mark], configHistory: historyAfter(mark, follows)};
};

export const networkCases: DeviceCases = {
  REGISTER: register,
  LOGIN: login,
  LOGIN_CODE: login,
  CHECK_LOGIN: login,
  SAVE_LOGIN: login,
  JUST_REPLACE_MESH_SETTING: justReplaceMeshSetting,
  SAVE_DEVICE_PICKER_INDEX: pickMesh,
  UPDATE_DEVICES: updateDevices,
  GET_DEVICES: getDevices,
  PUT_MESH_NAME: putMeshName,
  SET_MESH_NO_EDITABLE: setMeshNoEditable,
  DEL_MESH_CONFIG: delMeshConfig,
  DEL_GATEWAY: delGateway,
  CONFIG_DEV: configDev,
  UPDATE_GATEWAY: (state) => state,
};
