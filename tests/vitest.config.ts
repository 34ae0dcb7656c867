import {defineConfig} from 'vitest/config';

// Benchmarks have the machine to themselves. Journeys mostly wait for their lamps, so there may be more pages than
// processors.
const isBench = !!process.env.BENCH;

export default defineConfig({
  test: {
    include: [isBench ? 'tests/bench/*.ts' : 'tests/**/*.journey.ts'],
    globalSetup: './tests/serveApp.ts',
    maxWorkers: isBench ? 1 : 4,
    maxConcurrency: 2,
    testTimeout: 180_000,
    disableConsoleIntercept: isBench,
  },
});
