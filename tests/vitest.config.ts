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
    // On a busy machine a press can fall into the moment in which the phone changes its link. Twice is no accident.
    retry: isBench ? 0 : 1,
    disableConsoleIntercept: isBench,
  },
});
