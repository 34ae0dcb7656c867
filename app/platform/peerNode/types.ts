export interface PeerFile {
  date: {seconds: number; nanos: number};
  files: {file: {hash: string}}[];
}

export interface PeerThread {
  id: string;
  key: string;
  name: string;
  peer_count: number;
  initiator: string;
}

export interface PeerMessage {
  block: string;
  user: {name: string};
  body: string;
  date: {seconds: number; nanos: number};
}

/** A node of a peer-to-peer network with shared threads of files and messages. All of it rejects while it is stopped. */
export interface PeerNode {
  readonly available: boolean;
  isInitialized(folder: string): Promise<boolean>;
  initialize(folder: string, accountSeed: string): Promise<void>;
  launch(folder: string): Promise<void>;
  /** full ids of every node of the account */
  accountPeers(): Promise<string[]>;
  /** `waitSeconds`: how long to look for others */
  syncAccount(waitSeconds: number): Promise<void>;
  ownId(): Promise<string>;
  /** `addr` of a relayed connection holds "p2p-circuit" and the relay's id, else the peer's own address. */
  peers(): Promise<{peer: string; addr: string}[]>;
  connect(multiaddress: string): Promise<void>;
  publish(topic: string, text: string): Promise<void>;
  /** Returns how to end it. */
  subscribe(topic: string, received: (text: string) => void): Promise<() => void>;
  onFileAdded(handler: (file: PeerFile) => void): () => void;
  addThread(name: string, key: string): Promise<PeerThread>;
  threads(): Promise<PeerThread[]>;
  /** newest first; of all threads when none is named */
  files(thread: string | undefined, offset: string, limit: number): Promise<PeerFile[]>;
  fileContent(hash: string): Promise<string>;
  addFile(content: string, thread: string, caption: string): Promise<void>;
  addMessage(thread: string, body: string): Promise<void>;
  messages(thread: string, offset: string, limit: number): Promise<PeerMessage[]>;
}
