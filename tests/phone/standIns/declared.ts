// Whether the phone would take a call of a native module, by what the sources of its package declare.

import {fail} from './engine';

interface Param {
  kinds: string[];
  /** may be null */
  isOptional: boolean;
}
export type Functions = Record<string, Param[]>;
export interface DeclaredClass {
  made: Param[];
  functions: Functions;
  statics: Functions;
}
export interface Declared {
  /** Arguments that may be null must be given all the same. */
  isExact?: boolean;
  /** absent: any */
  constants?: string[];
  functions: Functions;
  classes?: Record<string, DeclaredClass>;
}

declare global {
  /** by the name of the module; absent where nothing is checked, as when time is measured */
  var declared: Record<string, Declared> | undefined;
}

export type Work = (this: unknown, ...args: unknown[]) => unknown;

function isOf(kind: string, value: unknown): boolean {
  if (kind === 'any') return true;
  if (kind === 'array') return Array.isArray(value);
  if (kind === 'bytes') return value instanceof Uint8Array;
  if (kind === 'typedArray') return ArrayBuffer.isView(value);
  return typeof value === kind && !Array.isArray(value);
}

const textOf = ({kinds, isOptional}: Param) => kinds.join(' or ') + (isOptional ? ', or null' : '');

function wrong(params: Param[], args: unknown[], isExact = false): string | undefined {
  const least = isExact ? params.length : params.findLastIndex(({isOptional}) => !isOptional) + 1;
  if (args.length < least || args.length > params.length)
    return `takes ${params.length} arguments, and at least ${least}, but was given ${args.length}`;
  const at = args.findIndex((value, n) => {
    const {kinds, isOptional} = params[n];
    return value == null ? !isOptional && !kinds.includes('any') : !kinds.some((kind) => isOf(kind, value));
  });
  if (at < 0) return undefined;
  const given = args[at] == null ? String(args[at]) : Object.prototype.toString.call(args[at]);
  return `takes as argument ${at + 1} ${textOf(params[at])}, but was given ${given}`;
}

export function check(where: string, params: Param[], args: unknown[], isExact?: boolean): void {
  const problem = wrong(params, args, isExact);
  if (!problem) return;
  const error = new Error(`${where} ${problem}.`);
  fail('a native call', error);
  throw error;
}

export const checked = (where: string, params: Param[], work: Work, isExact?: boolean): Work =>
  function (...args) {
    check(where, params, args, isExact);
    return work.apply(this, args);
  };
