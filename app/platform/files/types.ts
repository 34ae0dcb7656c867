export interface FileStat {
  /** bytes; 0 for a folder */
  size: number;
  /** ms since 1970 */
  modifiedAt: number;
  isFolder: boolean;
}

/**
 * Paths are absolute; `folders` holds where the app may write, without a slash at the end. Those folders are there;
 * others must be made before something is written into them.
 */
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
  /** makes the file when it is not there */
  append(path: string, content: string | Uint8Array): Promise<void>;
  /** A file takes the place of the one at `to`; a folder wants a free place. */
  copy(from: string, to: string): Promise<void>;
  /** as `copy` */
  move(from: string, to: string): Promise<void>;
  /** with all that is in it; no failure when it is not there */
  remove(path: string): Promise<void>;
  /** address for pictures and links; ends to be valid with the app */
  uri(path: string): Promise<string>;
}
