import type {App} from './app';
import {untilStored} from './stored';

const storedKeys = () =>
  new Promise<string[]>((resolve) => {
    const opening = indexedDB.open('keyValueStore');
    opening.onsuccess = () => {
      const {result: base} = opening;
      const [table] = base.objectStoreNames;
      const keys = base.transaction(table).objectStore(table).getAllKeys();
      keys.onsuccess = () => {
        base.close();
        resolve(keys.result.map(String));
      };
    };
  });

/**
 * Opens a page that nothing in the app leads to, with all that the app has stored. `meshes`: that many must be stored first,
 * which takes its time on a busy machine.
 */
export async function openRoute({page}: Pick<App, 'page'>, name: string, meshes = 0) {
  await untilStored(page);
  for (;;) {
    const keys = await page.evaluate(storedKeys);
    const isWhole = !keys.includes('deviceChanges');
    if (isWhole && keys.filter((key) => key.startsWith('deviceNdata')).length >= meshes) break;
    await page.waitForTimeout(200);
  }
  const url = new URL(page.url());
  url.searchParams.set('gallery', 'routes');
  await page.goto(url.href);
  // The list is longer than the window, and a finger's way there takes long.
  await page.getByRole('button', {name, exact: true}).dispatchEvent('click');
  await uncover({page});
}

/** The gallery's own buttons lie over the page. */
export const uncover = ({page}: Pick<App, 'page'>) =>
  page.getByRole('button', {name: 'All routes'}).evaluate(({parentElement}) => parentElement?.remove());
