import {defineConfig} from 'vitest/config';

// Benchmarks have the machine to themselves.
const isBench = !!process.env.BENCH;

export default defineConfig({
  test: {
    include: [isBench ? 'tests/bench/*.ts' : 'tests/**/*.journey.ts'],
    globalSetup: './tests/serveApp.ts',
    maxWorkers: isBench ? 1 : 4,
    maxConcurrency: 2,
    testTimeout: 180_000,
    // Two causes are still to be found: now and then the first scan after a login ends without a lamp, and the first press
    // on a radio bus is lost.
    retry: isBench ? 0 : 1,
    disableConsoleIntercept: isBench,
  },
});
