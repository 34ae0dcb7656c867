/*
 * A shell that reports itself unavailable; run rejects rather than throws.
 */
import type {Shell} from './types';

export const missingShell: Shell = {
  available: false,
  run: () => Promise.reject(new Error('This device runs no command lines.')),
};
