export interface TcpPeer {
  readonly address: string;
  readonly port: number;
  write(data: Uint8Array): void;
  close(): void;
}

export interface TcpServerHandlers {
  connected: (peer: TcpPeer) => void;
  received: (peer: TcpPeer, data: Uint8Array) => void;
  closed: (peer: TcpPeer) => void;
}

/** Listens for connections, on the panel computer alone. */
export interface TcpServer {
  readonly available: boolean;
  /** Returns how to stop listening; open connections are closed then. */
  listen(port: number, handlers: TcpServerHandlers): Promise<() => void>;
}
