import {keyValueStore} from '../app/platform/keyValueStore';

declare global {
  /** Entries by key that the app finds stored at its first start, as plain records. Set by a test before the page loads. */
  var storedEntries: Record<string, unknown> | undefined;
}

async function storeEntries(entries: Record<string, unknown>) {
  if ((await keyValueStore.getAllKeys()).length) return;
  for (const [key, value] of Object.entries(entries)) await keyValueStore.setItem(key, JSON.stringify(value));
}

/** Stands in for what a browser lacks. The app is loaded when this is done. */
export async function install() {
  await storeEntries(globalThis.storedEntries ?? {});
}
