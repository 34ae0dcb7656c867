// Light strings that are reached over a maker's cloud platform tell everything in records. The driver reads them.

import {bulbColorBitsLength2ColorType, calcUsPerBulb} from '../common/lightStrings';
import type {NodeParticular} from '../common/records';
import {sameValue} from '../store/device/keep';
import type {Context} from './context';
import type {States} from './states';
import type {Readers, Told} from './vendorReports';

export function createPlatformRecords(
  {view, actions}: Context,
  states: States,
  login: (node: {connectMeshAddress: number}) => void,
): Readers {
  function state(told: Told): void {
    const {meshModule: driver, connected} = view().device;
    if (!driver) return;
    // The driver may find the address in the record itself; 0 is left when neither it nor the
    // record has one.
    const meshAddress = driver.targetAddress?.(told) ?? told.meshAddress ?? 0;
    // These drivers take the whole record for a status.
    const status = told as unknown as number;
    const isOnline = driver.isOnline(status);
    // Records keep coming while the link stands, so they count as a login just when there was no
    // connection, or when a driver with a direct socket reports a change of it.
    const isNews = !connected || (driver.directWiFiSocket && told.opcode === 'BoneThingLocalConnectionChange');
    if (driver.isConnectedDeterminedByApp && isOnline && isNews) login({connectMeshAddress: meshAddress});
    // The mesh's own entry goes before the address in the record; with neither, the state is
    // dropped.
    const macAddress = view().byAddress.get(meshAddress)?.m ?? told.macAddress;
    if (macAddress) states.report([{macAddress, meshAddress, isOnline, isOn: driver.isOn(status)}]);
  }

  /** What the string says of its bulbs. */
  function particularOf(told: Told, before: NodeParticular): NodeParticular {
    const {meshModule: driver} = view().device;
    const bulbs = driver?.getBulbsNumber?.(told);
    const bulbAddrBitsLength = driver?.getBulbAddrBitsLength?.(told);
    const bulbColorBitsLength = driver?.getBulbColorBitsLength?.(told);
    // What the record lacks, or gives as 0, keeps its value from `before`. `f` needs both lengths,
    // `o` just the one for colours.
    return {
      ...before,
      ...(bulbs && {l: bulbs}),
      ...(bulbAddrBitsLength && bulbColorBitsLength && {f: calcUsPerBulb({bulbAddrBitsLength, bulbColorBitsLength})}),
      ...(bulbColorBitsLength && {o: bulbColorBitsLength2ColorType(bulbColorBitsLength)}),
    };
  }

  function properties(told: Told): void {
    const node = view().byAddress.get(told.meshAddress ?? 0);
    if (node?.p) {
      const particular = particularOf(told, node.p);
      // Equal values are not written again, so repeated records cause no change in the store.
      if (!sameValue(particular, node.p)) actions.setNodeParticular({macAddress: node.m, particular});
    }
    // The same record also carries the status, so it is read even when the node is unknown or has
    // no particulars.
    state(told);
  }

  return {
    getProperties: properties,
    '/app/down/thing/properties': properties,
    '/app/down/thing/status': state,
    getStatus: state,
    BoneThingLocalConnectionChange: state,
    '/app/down/_thing/event/notify': state,
  };
}
