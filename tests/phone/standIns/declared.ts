// Whether the phone would take a call of a native module, by what the sources of its package declare.

import {fail} from './engine';

interface Type {
  kinds: string[];
  /** may be null */
  isOptional: boolean;
  /** the only ones */
  values?: unknown[];
  /** of an object; others are passed over */
  fields?: Record<string, Type & {isRequired: boolean}>;
}
export type Functions = Record<string, Type[]>;
export interface DeclaredClass {
  made: Type[];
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

const nameOf = (value: unknown) =>
  value == null || typeof value === 'string' ? JSON.stringify(value) : Object.prototype.toString.call(value);

/** What is wrong with a value. */
function misfit({kinds, isOptional, values, fields}: Type, value: unknown): string | undefined {
  if (kinds.includes('any') || (value == null && isOptional)) return undefined;
  if (value == null || !kinds.some((kind) => isOf(kind, value))) return `must be ${kinds.join(' or ')}`;
  if (values && !values.includes(value)) return `must be one of ${values.join(', ')}`;
  for (const [name, field] of Object.entries(fields ?? {})) {
    const given = Reflect.get(value, name);
    // Fields without a value do not reach the phone.
    const problem = given === undefined ? field.isRequired && 'must be there' : misfit(field, given);
    if (problem) return `has a field ${name} that ${problem}, and is ${nameOf(given)}`;
  }
  return undefined;
}

function wrong(params: Type[], args: unknown[], isExact = false): string | undefined {
  const least = isExact ? params.length : params.findLastIndex(({isOptional}) => !isOptional) + 1;
  if (args.length < least || args.length > params.length)
    return `takes ${params.length} arguments, and at least ${least}, but was given ${args.length}`;
  const problems = args.map((value, at) => misfit(params[at], value));
  const at = problems.findIndex(Boolean);
  return at < 0 ? undefined : `was given ${nameOf(args[at])} as argument ${at + 1}, which ${problems[at]}`;
}

export function check(where: string, params: Type[], args: unknown[], isExact?: boolean): void {
  const problem = wrong(params, args, isExact);
  if (!problem) return;
  const error = new Error(`${where} ${problem}.`);
  fail('a native call', error);
  throw error;
}

export const checked = (where: string, params: Type[], work: Work, isExact?: boolean): Work =>
  function (...args) {
    check(where, params, args, isExact);
    return work.apply(this, args);
  };
