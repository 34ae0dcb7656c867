/*
 * Runs the journeys four files at a time, or with BENCH set the benchmarks in a single worker.
 */
import {defineConfig} from 'vitest/config';

// Benchmarks have the machine to themselves.
const isBench = !!process.env.BENCH;

/**
 * SLOW stretches the time limit: 2 gives 360 s, while unset or no number leaves 180 s.
 */
export default defineConfig({
  test: {
    include: [isBench ? 'tests/bench/*.ts' : 'tests/**/*.journey.ts'],
    globalSetup: './tests/serveApp.ts',
    maxWorkers: isBench ? 1 : 4,
    maxConcurrency: 2,
    testTimeout: 180_000 * (Number(process.env.SLOW) || 1),
    disableConsoleIntercept: isBench,
  },
});
