// What is known of a gateway while its settings are open. The settings page fills it in with what the gateway tells; it and
// the pages above it draw from it, and note there what they have asked for.

import {useEffect, useRef, useSyncExternalStore} from 'react';
import type {NetAccess, NetInfoEntry, Uplink, WifiCfg, WifiScanEntry} from '../../../common/gatewayRecords';
import {type Observable, observable} from '../../../utils/observable';

export const settingOf = {WIFI: 'SetWifiCfg', ETH: 'SetEthCfg', LTE: 'SetLteCfg'} as const;

/** Settings that the gateway has not confirmed. */
export interface SentSettings {
  type: (typeof settingOf)[Uplink];
  iface: Uplink;
  fields: NetInfoEntry;
}

/** What was changed last; only that is tested next. */
export interface NetSwitch {
  iface: '' | Uplink;
  onOff: boolean;
  /** ms; until then the gateway may still tell the old position */
  until: number;
}

export interface GatewayState {
  /** `failed`: it was lost, and not found again */
  link: 'linked' | 'lost' | 'failed';
  /** host of its server as last told */
  url: string;
  /** a record of its own with each report */
  uplinks: Record<Uplink, NetInfoEntry>;
  access: Record<Uplink, NetAccess>;
  wifiCfg: WifiCfg;
  /** the networks that it hears, as last told */
  networks: readonly WifiScanEntry[];
  netSwitch: NetSwitch;
  /** how many changes of its settings were sent */
  changes: number;
  sent?: SentSettings;
  /** It did not take the latest settings of this uplink: what was typed is still wanted. */
  untaken?: Uplink;
  /** The gateway has told of its uplinks. */
  isRead: boolean;
  /** It was asked, and has not. */
  isSilent: boolean;
}

export const unread = (): GatewayState => ({
  link: 'linked',
  url: '',
  uplinks: {WIFI: {}, ETH: {}, LTE: {}},
  access: {WIFI: {}, ETH: {}, LTE: {}},
  wifiCfg: {},
  networks: [],
  netSwitch: {iface: '', onOff: false, until: 0},
  changes: 0,
  sent: undefined,
  untaken: undefined,
  isRead: false,
  isSilent: false,
});

const gateways = new Map<string, Observable<GatewayState>>();

export function gatewayOf(id: string): Observable<GatewayState> {
  const gateway = gateways.get(id) ?? observable(unread());
  gateways.set(id, gateway);
  return gateway;
}

/** Nothing of it is kept for the next time: it may have been set otherwise meanwhile. */
export const forgetGateway = (id: string): void => gatewayOf(id).set(unread());

export const noteAccess = (id: string, uplink: Uplink, access: NetAccess): void => {
  const gateway = gatewayOf(id);
  gateway.set({access: {...gateway.get().access, [uplink]: access}});
};

/** It is read once more when the change has settled. */
export const noteChange = (id: string, sent?: SentSettings): void => {
  const gateway = gatewayOf(id);
  gateway.set({changes: gateway.get().changes + 1, ...(sent && {sent, untaken: undefined})});
};

export function useGateway(id: string): GatewayState {
  const {subscribe, get} = gatewayOf(id);
  return useSyncExternalStore(subscribe, get);
}

/** Calls for each new value, not for the one that is there when the page opens. */
export function useNews<T>(value: T, take: (value: T) => void): void {
  const latest = useRef(take);
  latest.current = take;
  const known = useRef(value);
  useEffect(() => {
    if (known.current === value) return;
    known.current = value;
    latest.current(value);
  }, [value]);
}
