/**
 * Describes the connection and how to ask for it or follow it; calling what `onChange` returns
 * ends the following.
 */
export interface NetworkState {
  /** "none" when off */
  type: 'none' | 'wifi' | 'cellular' | 'ethernet' | 'other';
  isConnected: boolean;
}

export interface Network {
  wifi(): Promise<{connected: boolean; ipAddress?: string}>;
  state(): Promise<NetworkState>;
  onChange(handler: (state: NetworkState) => void): () => void;
}
