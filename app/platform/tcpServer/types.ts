export interface TcpPeer {
  readonly remoteAddress: string;
  readonly remotePort: number;
  write(data: Uint8Array): void;
  /** after all that was written has gone out */
  close(): void;
}

export interface TcpServerHandlers {
  connected?: (peer: TcpPeer) => void;
  /** The sender waits as long as the promise lasts, if there is one. */
  received: (peer: TcpPeer, data: Uint8Array) => void | Promise<void>;
  closed?: (peer: TcpPeer) => void;
}

/** Listens for connections from the local network. */
export interface TcpServer {
  readonly available: boolean;
  /** Returns how to stop listening and drop whoever is connected. Rejects when the port is taken. */
  listen(port: number, handlers: TcpServerHandlers): Promise<() => void>;
}
