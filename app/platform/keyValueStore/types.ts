/** Texts by key that outlive the app. An entry may be of any size. */
export interface KeyValueStore {
  getItem(key: string): Promise<string | null>;
  setItem(key: string, text: string): Promise<void>;
  removeItem(key: string): Promise<void>;
  /** pairs in the order of `keys` */
  multiGet(keys: string[]): Promise<[string, string | null][]>;
  multiRemove(keys: string[]): Promise<void>;
  /** in no promised order */
  getAllKeys(): Promise<string[]>;
  clear(): Promise<void>;
}
