import {join} from 'node:path';
import react from '@vitejs/plugin-react';
import {type Plugin, transformWithOxc} from 'vite';
import {defineConfig} from 'vitest/config';

// Some React Native packages ship JSX in .js files.
const jsxInPackages: Plugin = {
  name: 'jsx-in-packages',
  enforce: 'pre',
  transform(code, id) {
    if (!/node_modules\/.*\.js($|\?)/.test(id) || !/<[A-Z][\w.]*[\s/>]/.test(code)) return;
    return transformWithOxc(code, id.replace(/\.js.*/, '.jsx'), {lang: 'jsx', jsx: {runtime: 'automatic'}});
  },
};

// Benchmarks are tests that print what they have measured, and run alone.
const isBench = !!process.env.BENCH;

export default defineConfig({
  plugins: [jsxInPackages, react()],
  define: {__DEV__: 'true'},
  resolve: {
    alias: [
      {find: /^expo$/, replacement: 'expo-modules-core'},
      {find: /^react-native$/, replacement: 'react-native-web'},
      // Tests have no background part that would provide them.
      {find: /^\.\..*\/ciphers$/, replacement: join(import.meta.dirname, 'app/platform/ciphers/own.ts')},
    ],
    mainFields: ['browser', 'module', 'main'],
    extensions: ['.web.tsx', '.web.ts', '.web.js', '.tsx', '.ts', '.js', '.json'],
  },
  test: {
    setupFiles: ['./tools/vitest-setup.ts'],
    server: {deps: {inline: [/react-native/, /@react-navigation/, /expo/]}},
    // A busy machine may take long over what takes a moment.
    testTimeout: 60_000,
    hookTimeout: 60_000,
    fileParallelism: !isBench,
    disableConsoleIntercept: isBench,
    // A page takes longer to make than most tests to run, so only views get one. Others that need it begin with the
    // line "// @vitest-environment jsdom".
    projects: [
      {
        extends: true,
        test: {
          name: 'rules',
          environment: 'node',
          include: [`{app,simulator,tools}/**/*.${isBench ? 'bench' : 'test'}.ts`],
        },
      },
      {
        extends: true,
        test: {name: 'views', environment: 'jsdom', include: isBench ? [] : ['app/**/*.test.tsx']},
      },
    ],
  },
});
