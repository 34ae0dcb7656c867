// Stand-ins that take no call which the phone would refuse, and have no more functions than the packages.

import {check, checked, type Declared, type DeclaredClass, type Functions, type Work} from './declared';
import {fail, missing} from './engine';
import {NativeModule, SharedObject} from './sharedObjects';

type Class = new (...args: unknown[]) => object;

const isFunction = (value: unknown): value is Work => typeof value === 'function';

/** A stand-in must not have more functions than the package. */
function refuseOthers(where: string, known: object, standIn: object): void {
  // Descriptors are read instead of values, so no getter runs on a bare prototype, where the
  // fields it needs do not exist.
  for (const [name, {value}] of Object.entries(Object.getOwnPropertyDescriptors(standIn)))
    if (isFunction(value) && name !== 'constructor' && !(name in known))
      fail('a stand-in', `The package knows no ${where}.${name}.`);
}

function guard(where: string, functions: Functions, standIn: object): void {
  for (const [name, params] of Object.entries(functions)) {
    const work = Reflect.get(standIn, name);
    // A method inherited from a base class is found too, but its guarded form is put on `standIn`
    // itself. The base stays as it was, so classes that share it each check under their own name.
    if (isFunction(work)) Object.defineProperty(standIn, name, {value: checked(`${where}.${name}`, params, work)});
  }
}

function guardClass(where: string, {made, functions, statics}: DeclaredClass, standIn: Class): Class {
  // Climbs through the base classes but stops before SharedObject, so what that class brings is
  // not held against the package.
  for (let part = standIn.prototype; part && part !== SharedObject.prototype; part = Object.getPrototypeOf(part))
    refuseOthers(where, functions, part);
  refuseOthers(where, statics, standIn);
  guard(where, functions, standIn.prototype);
  guard(where, statics, standIn);
  return new Proxy(standIn, {
    construct(target, args, maker) {
      check(`new ${where}`, made, args);
      // Passing `maker` on keeps the prototype of a subclass when the app extends the guarded
      // class.
      return Reflect.construct(target, args, maker);
    },
  });
}

let isStarted = false;
/** Packages look for constants of other systems while they are loaded. Whoever asks for something later, calls it. */
export function watchAbsence(): void {
  isStarted = true;
}
function noteAbsence(module: string, name: string | symbol, isKnown: (name: string) => boolean): void {
  if (typeof name !== 'string') return;
  if (isKnown(name)) missing.add(`${module}.${name}`);
  else if (isStarted) fail('a native call', `No package declares ${module}.${name}.`);
}

/** For a module of Expo. */
export function guardModule(module: string, standIn: object): object {
  if (!globalThis.declared) return Object.assign(new NativeModule(), standIn);
  const {functions, classes = {}, constants}: Declared = globalThis.declared[module] ?? {functions: {}};
  // Only the table is copied. The classes in it are guarded in place, on their own prototypes.
  const guarded: Record<string, unknown> = {...standIn};
  for (const [name, known] of Object.entries(classes))
    if (guarded[name]) guarded[name] = guardClass(`${module}.${name}`, known, guarded[name] as Class);
  refuseOthers(module, {...functions, ...classes}, guarded);
  guard(module, functions, guarded);
  // Without a list of constants nobody can tell that a name is undeclared, so each one counts as
  // known.
  const isKnown = (name: string) => !constants || constants.includes(name) || name in functions || name in classes;
  return new Proxy(Object.assign(new NativeModule(), guarded), {
    get(target, name) {
      if (!(name in target)) noteAbsence(module, name, isKnown);
      return Reflect.get(target, name);
    },
  });
}

/** For a module of React Native, whose functions the phone makes as they are asked for. */
export function guardTurboModule(module: string, standIn: object): object {
  if (!globalThis.declared) return standIn;
  const {functions, isExact}: Declared = globalThis.declared[module] ?? {functions: {}};
  const guarded = new Map<unknown, unknown>();
  return new Proxy(standIn, {
    get(target, name) {
      const value = Reflect.get(target, name);
      if (typeof name === 'symbol' || (value !== undefined && !isFunction(value))) return value;
      if (value === undefined || !functions[name]) {
        noteAbsence(module, name, (known) => known in functions);
        return undefined;
      }
      // Kept, so that reading the same name twice gives the same function.
      if (!guarded.has(name)) guarded.set(name, checked(`${module}.${name}`, functions[name], value, isExact));
      return guarded.get(name);
    },
  });
}
