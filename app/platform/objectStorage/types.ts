export interface StorageAccess {
  /** address of the region's endpoint */
  endpoint: string;
  accessKeyId: string;
  accessKeySecret: string;
  /** with short-lived keys */
  securityToken?: string;
}

export interface Transfer {
  signal?: AbortSignal;
  /** Nothing has come for a while. It is tried once more. */
  stalled?(): void;
}

/** Buckets of objects on a server. Each call names its access, so that no user of the door changes another's. */
export interface ObjectStorage {
  /** all keys that begin with `prefix` */
  list(access: StorageAccess, bucket: string, prefix: string): Promise<string[]>;
  /** bytes */
  size(access: StorageAccess, bucket: string, key: string): Promise<number>;
  /** `path` is a file of the files door, which is whole or not there. */
  download(access: StorageAccess, bucket: string, key: string, path: string, transfer?: Transfer): Promise<void>;
  upload(
    access: StorageAccess,
    bucket: string,
    key: string,
    path: string,
    transfer?: Transfer & {progress?(sent: number, total: number): void},
  ): Promise<void>;
  /** no failure when it is not there */
  remove(access: StorageAccess, bucket: string, key: string): Promise<void>;
}
