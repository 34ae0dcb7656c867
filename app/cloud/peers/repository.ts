// Where the node keeps its account. The service holds a copy of the node's settings, as a device that loses its power while
// they are written finds them broken.

import {files} from '../../platform/files';
import {isJson} from '../../utils/validators';
import {peerNode} from '../services/peerNode';

/** the seed of another account, until the service has taken it */
let entered: string | undefined;

export const enterSeed = (seed: string): void => {
  entered = seed;
};

export const enteredSeed = () => entered;

export function createRepository() {
  const folder = `${files.folders.external}/textileRepo`;
  const former = `${folder}.old`;
  const settings = `${folder}/config`;
  const backup = `${settings}.bak`;
  let isChecked = false;
  let isRestored = false;

  /** The old account stays until the new one is there. */
  async function replaceAccount(seed: string): Promise<void> {
    await files.remove(former);
    const hasFormer = await files.exists(folder);
    if (hasFormer) await files.move(folder, former);
    try {
      await peerNode().initialize(folder, seed);
    } catch (failure) {
      await files.remove(folder);
      if (hasFormer) await files.move(former, folder);
      throw failure;
    }
    await files.remove(former);
    if (await files.exists(settings)) await files.copy(settings, backup);
  }

  return {
    folder,

    /** The app may have ended while another account took the place of this one. */
    async restore(): Promise<void> {
      if (isRestored) return;
      if ((await files.exists(former)) && !(await peerNode().isInitialized(folder))) {
        await files.remove(folder);
        await files.move(former, folder);
      }
      isRestored = true;
    },

    /** Takes a seed that the user has entered since; tells whether there was one. */
    async takeSeed(): Promise<boolean> {
      const seed = entered;
      if (!seed) return false;
      await replaceAccount(seed);
      // The user may have entered another one meanwhile.
      if (entered === seed) entered = undefined;
      return true;
    },

    /** Once, as soon as there is a copy. */
    async mend(): Promise<void> {
      if (isChecked || !(await files.exists(backup))) return;
      isChecked = true;
      const text = (await files.exists(settings)) && (await files.readText(settings).catch(() => ''));
      if (!text || !isJson(text)) await files.copy(backup, settings);
    },
  };
}
