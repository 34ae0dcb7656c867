/** One table of texts, bytes or keys in a database of its own; entries may be of any size. */
interface IndexedTable {
  /**
   * Runs `work` in one transaction and settles when it is on the disk, or undone. `work` may await requests of this
   * store and nothing else, or the transaction ends under it.
   */
  run<T>(mode: 'readonly' | 'readwrite', work: (store: IDBObjectStore) => Promise<T> | T): Promise<T>;
}

export const requested = <T>(request: IDBRequest<T>): Promise<T> =>
  new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });

function open(name: string, closed: () => void): Promise<IDBDatabase> {
  const request = indexedDB.open(name, 1);
  request.onupgradeneeded = () => request.result.createObjectStore('entries');
  return requested(request).then((database) => {
    database.onclose = closed;
    // Another page wants to delete the database: give way, and open it anew at the next use.
    database.onversionchange = () => {
      database.close();
      closed();
    };
    return database;
  });
}

export function indexedTable(name: string): IndexedTable {
  let database: Promise<IDBDatabase> | undefined;
  const forget = () => {
    database = undefined;
  };

  return {
    async run(mode, work) {
      database ??= open(name, forget).catch((error) => {
        forget();
        throw error;
      });
      const transaction = (await database).transaction('entries', mode, {durability: 'strict'});
      const done = new Promise<void>((resolve, reject) => {
        transaction.oncomplete = () => resolve();
        transaction.onabort = () => reject(transaction.error ?? new Error('The write was undone.'));
      });
      // `work` may have failed before anyone waits for this one
      done.catch(() => undefined);
      try {
        const result = await work(transaction.objectStore('entries'));
        await done;
        return result;
      } catch (error) {
        try {
          transaction.abort();
        } catch {
          // it has ended already
        }
        throw error;
      }
    },
  };
}
