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

export default defineConfig({
  plugins: [jsxInPackages, react()],
  define: {__DEV__: 'true'},
  resolve: {
    alias: [
      {find: /^expo$/, replacement: 'expo-modules-core'},
      {find: /^react-native$/, replacement: 'react-native-web'},
    ],
    mainFields: ['browser', 'module', 'main'],
    extensions: ['.web.tsx', '.web.ts', '.web.js', '.tsx', '.ts', '.js', '.json'],
  },
  test: {
    environment: 'jsdom',
    include: ['app/**/*.test.{ts,tsx}', 'simulator/**/*.test.ts', 'tools/**/*.test.ts'],
    setupFiles: ['./tools/vitest-setup.ts'],
    server: {deps: {inline: [/react-native/, /@react-navigation/, /expo/]}},
  },
});
