import {join} from 'node:path';
import type {TestProject} from 'vitest/node';
import {build, temporaryFolder} from '../tools/build.mjs';
import {installChromium, root} from '../tools/prepare.mjs';
import {serve} from '../tools/serve.mjs';

declare module 'vitest' {
  interface ProvidedContext {
    address: string;
    chromium: string;
  }
}

/** Serves the app with the simulated building; builds it unless APP_BUILD names the folder of a finished build. */
export default async function serveApp({provide}: TestProject) {
  let folder = process.env.APP_BUILD;
  if (!folder) {
    folder = temporaryFolder();
    const {ok, output} = await build(folder, ['web'], true);
    if (!ok) throw new Error(output);
  }
  const {address, close} = await serve(folder, join(root, 'node_modules'));
  provide('address', address);
  provide('chromium', await installChromium());
  return close;
}
