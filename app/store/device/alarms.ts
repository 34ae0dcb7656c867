import type {DeviceCase, DeviceCases} from './context';
import {isRecord} from './input';
import {defined} from './keep';
import {allGroupAddress} from './networkMesh';
import type {MeshAlarm} from './state';

/** Each alarm takes the place of the one with its number in the same node. */
function withAlarms(list: readonly MeshAlarm[], alarms: readonly MeshAlarm[]): MeshAlarm[] {
  const next = [...list];
  const keyOf = ({meshAddress, alarmId}: MeshAlarm) => `${meshAddress} ${alarmId}`;
  const places = new Map(list.map((alarm, place) => [keyOf(alarm), place]));
  for (const alarm of alarms) {
    const place = places.get(keyOf(alarm)) ?? next.length;
    places.set(keyOf(alarm), place);
    next[place] = alarm;
  }
  return next;
}

/** An alarm for all nodes is one for each node that is online, too. */
const setAlarm: DeviceCase<'SET_MESH_ALARM'> = (state, {data}) => {
  const alarm = data as MeshAlarm;
  const isForAll = alarm.meshAddress === allGroupAddress(state.meshModule);
  const copies = isForAll ? state.meshOnline.map(({meshAddress}) => defined({...alarm, meshAddress})) : [];
  return {...state, meshAlarm: withAlarms(state.meshAlarm, [alarm, ...copies])};
};

const alarmRead: DeviceCase<'GET_MESH_ALARM'> = (state, {data, payload}) => {
  if (!isRecord(payload)) return state;
  const {meshAddress} = data;
  const alarm: MeshAlarm = {...payload, meshAddress};
  return {...state, meshAlarm: withAlarms(state.meshAlarm, [alarm])};
};

export const alarmCases: DeviceCases = {
  SET_MESH_ALARM: setAlarm,
  GET_MESH_ALARM: alarmRead,
};
