import type {Page} from 'playwright-core';

/** Runs in the page. */
async function readLog() {
  const requested = <T>(request: IDBRequest<T>): Promise<T> =>
    new Promise((resolve, reject) => {
      request.onsuccess = () => resolve(request.result);
      request.onerror = () => reject(request.error);
    });
  const databases = await indexedDB.databases();
  if (!databases.some(({name}) => name === 'files')) return '';
  const database = await requested(indexedDB.open('files'));
  const entry = await requested(database.transaction('entries').objectStore('entries').get('/external/logs.txt'));
  database.close();
  return new TextDecoder().decode(entry?.data);
}

/** What the app has taken for its own mistakes, and gone on all the same. Users find it in the log alone. */
export async function loggedErrors(page: Page): Promise<string[]> {
  const lines = (await page.evaluate(readLog)).split('\n');
  return lines.filter((line) => /^\S+ (\S+ )?ERROR /.test(line));
}
