export interface FileStat {
  size: number;
  /** ms since 1970 */
  createdAt: number;
  modifiedAt: number;
  isFolder: boolean;
}

/** Paths are absolute; `folders` holds where the app may write, without a slash at the end. */
export interface Files {
  readonly folders: {documents: string; external: string; pictures: string; cache: string};
  exists(path: string): Promise<boolean>;
  stat(path: string): Promise<FileStat>;
  /** names in a folder */
  list(path: string): Promise<string[]>;
  /** with parents; no failure when it is there */
  makeFolder(path: string): Promise<void>;
  readText(path: string): Promise<string>;
  readBytes(path: string): Promise<Uint8Array>;
  write(path: string, content: string | Uint8Array): Promise<void>;
  append(path: string, text: string): Promise<void>;
  copy(from: string, to: string): Promise<void>;
  move(from: string, to: string): Promise<void>;
  /** no failure when it is not there */
  remove(path: string): Promise<void>;
}
