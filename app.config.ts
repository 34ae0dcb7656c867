import {join} from 'node:path';
import {loadModuleSync} from '@expo/require-utils';

// Expo reads this file without a TypeScript loader for what it imports.
const {edition, packageId} = loadModuleSync(
  join(__dirname, 'app/configs/editions.ts'),
) as typeof import('./app/configs/editions');

export default {
  name: edition.displayName,
  slug: packageId,
  scheme: packageId,
  platforms: ['android', 'web'],
  android: {package: `net.example.${packageId}`},
  web: {bundler: 'metro', output: 'single'},
};
