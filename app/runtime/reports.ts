// What nodes say of their state.

import type {NodeReport} from '../cloud/actions';
import {config} from '../configs/config';
import {warnOnce} from '../mesh/rubbish';
import type {StackEvents} from '../platform/meshStack/types';
import type {Context} from './context';
import type {States} from './states';

type Addressed = {meshAddress: number};
export type Report = NodeReport & Addressed;

/** of a light string that does not tell its effect */
const NO_EFFECT = 255;

export const listOf = <T>(oneOrList: T | T[]): T[] => (Array.isArray(oneOrList) ? oneOrList : [oneOrList]);

export function createReports({view}: Context, states: States) {
  /** The store files a report under the MAC of the node, or under the address where no node has it. */
  function tell<R extends Addressed>(records: R | R[], stateOf: (record: R) => Partial<Report> | undefined): void {
    const {isCloudCtrl, byAddress} = view();
    const reports = listOf(records).flatMap((record): Report[] => {
      const address = record?.meshAddress;
      const node = byAddress.get(address);
      if (!node) warnOnce(`A state of @${address}, which is no member`);
      if (typeof address !== 'number') return [];
      const state = node ? stateOf(record) : {};
      if (!state) warnOnce(`Ignored: a state of @${address} that is none`);
      return state ? [{...record, ...(node && {macAddress: node.m}), ...state}] : [];
    });
    if (reports.length) states.report(reports, isCloudCtrl);
  }

  function statusOf({status, reserve, colorTemp}: StackEvents['notificationOnlineStatus'][number]) {
    if (typeof status !== 'number') return undefined;
    const {meshModule: driver} = view().device;
    const {shinesBy} = config.strings;
    const isOnline = !!driver?.isOnline(status);
    if (shinesBy === 'colorTemp') return {isOnline, isOn: isOnline && colorTemp === 1};
    if (shinesBy === 'status') return {isOnline, isOn: !!driver?.isOn(status)};
    if (!isOnline || reserve === undefined || reserve === NO_EFFECT) return {isOnline};
    const sceneID = reserve >> 2;
    return {isOnline, isOn: (reserve & 1) === 1, sceneID, ...(sceneID && {sceneSyncTime: Date.now()})};
  }

  return {
    onOnlineStatusNotify(records: StackEvents['notificationOnlineStatus']): void {
      // A claim takes nodes off the air and back.
      if (!view().device.meshConfiging) tell(records, statusOf);
    },

    onDataGetOnOffNotify: (records: StackEvents['notificationDataGetOnOff']) =>
      tell(records, ({onOff}) => (onOff === 0 || onOff === 1 ? {isOn: onOff === 1, isOnline: true} : undefined)),

    /** Level, lightness, colour temperature: the store knows the fields by their names. */
    onDataGetMiscNotify: (records: StackEvents['notificationDataGetLevel']) => tell(records, () => ({isOnline: true})),
  };
}
