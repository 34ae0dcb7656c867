// What outlives the app: its entries, the keys that seal them, and its files.

import {SharedObject} from './sharedObjects';

declare global {
  /** what an earlier run has left behind */
  var left: Left | undefined;
  /** What Android has sealed for this service it cannot open any more, nor seal anything for it. */
  var refusedService: string | undefined;
}

interface Left {
  entries: [key: string, text: string][];
  keys: [name: string, text: string][];
}

export const entries = new Map(globalThis.left?.entries);
const keys = new Map(globalThis.left?.keys);

export const leave = (): Left => ({entries: [...entries], keys: [...keys]});

/** of entries */
export const reads = {count: 0};

type Row = (string | number)[];

interface Table {
  columns?: string[];
  rows?: Row[];
}

/** The statements of the key-value store, by how they begin. */
const statements: [RegExp, (key: string, text: string) => Table | undefined][] = [
  [
    /^SELECT value/,
    (key) => {
      reads.count++;
      return {columns: ['value'], rows: entries.has(key) ? [[entries.get(key) ?? '']] : []};
    },
  ],
  [/^SELECT key FROM storage;/, () => ({columns: ['key'], rows: [...entries.keys()].map((key) => [key])})],
  [/^INSERT/, (key, text) => void entries.set(key, text)],
  [/^DELETE.*WHERE/, (key) => void entries.delete(key)],
  [/^DELETE/, () => void entries.clear()],
  [/user_version/, () => ({columns: ['user_version'], rows: [[1]]})],
];

class Statement extends SharedObject {
  sql = '';
  private columns: string[] = [];
  private rows: Row[] = [];

  async runAsync(_database: unknown, values: Record<string, string>) {
    const [a, b] = Object.values(values);
    const work = statements.find(([beginning]) => beginning.test(this.sql))?.[1];
    if (!work) throw new Error(`There is no stand-in for the statement ${this.sql}`);
    const {columns = [], rows = []} = work(a, b) ?? {};
    this.columns = columns;
    this.rows = rows.slice(1);
    return {lastInsertRowId: 0, changes: 1, firstRowValues: rows[0] ?? []};
  }
  async stepAsync() {
    return this.rows.shift() ?? null;
  }
  async getAllAsync() {
    return this.rows;
  }
  async getColumnNamesAsync() {
    return this.columns;
  }
  async resetAsync() {}
  async finalizeAsync() {}
}

class Database extends SharedObject {
  async initAsync() {}
  async execAsync() {}
  async closeAsync() {}
  async prepareAsync(statement: Statement, sql: string) {
    statement.sql = sql;
  }
}

export const sqlite = {
  defaultDatabaseDirectory: '/data/files/SQLite',
  bundledExtensions: {},
  ensureDatabasePathExistsAsync: async () => undefined,
  NativeDatabase: Database,
  NativeStatement: Statement,
  NativeSession: SharedObject,
};

/** Where the package puts a key; Android seals all of one service with the same key of its own. */
function placeOf(name: string, {keychainService = 'key_v1'}: {keychainService?: string}, isNeeded = true): string {
  if (isNeeded && globalThis.refusedService === keychainService) throw new Error('Invalid key blob');
  return `${keychainService}-${name}`;
}
type Options = Parameters<typeof placeOf>[1];

/** Whether the phone has the key after a restart. */
export const keepKey = async (_name: string, _service: string) => true;
export const secureStore = {
  getValueWithKeyAsync: async (name: string, options: Options) =>
    keys.has(placeOf(name, options, false)) ? keys.get(placeOf(name, options)) : null,
  setValueWithKeyAsync: async (text: string, name: string, options: Options) =>
    void keys.set(placeOf(name, options), text),
};
export const keyCount = () => keys.size;
