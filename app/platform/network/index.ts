/*
 * Translates what `expo-network` reports into the app's own `NetworkState`. Single questions and
 * the listener both go through `stateOf`, so callers see the same few types either way.
 */
import {
  addNetworkStateListener,
  getIpAddressAsync,
  getNetworkStateAsync,
  NetworkStateType,
  type NetworkState as Reported,
} from 'expo-network';
import type {Network, NetworkState} from './types';

const types: Partial<Record<NetworkStateType, NetworkState['type']>> = {
  [NetworkStateType.NONE]: 'none',
  [NetworkStateType.WIFI]: 'wifi',
  [NetworkStateType.CELLULAR]: 'cellular',
  [NetworkStateType.ETHERNET]: 'ethernet',
};

/**
 * A type that the table lacks, or none at all, becomes "other" while connected and "none"
 * otherwise. A missing `isConnected` counts as false.
 */
const stateOf = ({type, isConnected = false}: Reported): NetworkState => ({
  type: (type && types[type]) ?? (isConnected ? 'other' : 'none'),
  isConnected,
});

export const network: Network = {
  async wifi() {
    const {type} = stateOf(await getNetworkStateAsync());
    return type === 'wifi' ? {connected: true, ipAddress: await getIpAddressAsync()} : {connected: false};
  },
  state: async () => stateOf(await getNetworkStateAsync()),
  onChange(handler) {
    const subscription = addNetworkStateListener((state) => handler(stateOf(state)));
    return () => subscription.remove();
  },
};
