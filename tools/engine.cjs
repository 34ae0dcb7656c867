// Runs a script as the engine of the phone would, where none is at hand: with JavaScript's own globals and a few more.

const {readFileSync} = require('node:fs');
const {createContext, runInContext, runInThisContext} = require('node:vm');

const file = process.argv[2];
const source = readFileSync(file, 'utf8');
const {exit, stdout} = process;
/** The phone's engine has none of these, which newer ones have. */
const newerClasses = 'Atomics FinalizationRegistry Float16Array Iterator SharedArrayBuffer Temporal WebAssembly';
const newerFunctions = [
  [Array, 'fromAsync'],
  [Array.prototype, 'toSorted'],
  [ArrayBuffer.prototype, 'resize transfer transferToFixedLength'],
  [Map, 'groupBy'],
  [Map.prototype, 'getOrInsert getOrInsertComputed'],
  [Object, 'groupBy'],
  [Object.getPrototypeOf(Uint8Array.prototype), 'toReversed toSorted with'],
  [RegExp, 'escape'],
  [Uint8Array, 'fromBase64 fromHex'],
  [Uint8Array.prototype, 'setFromBase64 setFromHex toBase64 toHex'],
];
const given = ['TextEncoder', 'atob', 'btoa', 'setTimeout', 'clearTimeout', 'setImmediate'];
const own = new Set([...runInContext('Object.getOwnPropertyNames(globalThis)', createContext()), ...given]);

// A release says nothing of promises that nobody waits for.
process.on('unhandledRejection', () => undefined);
for (const name of newerClasses.split(' ')) own.delete(name);
for (const [owner, names] of newerFunctions) for (const name of names.split(' ')) delete owner[name];
for (const name of Object.getOwnPropertyNames(globalThis)) if (!own.has(name)) delete globalThis[name];
Object.assign(globalThis, {
  print: (text) => stdout.write(`${text}\n`),
  quit: () => stdout.write('', () => exit()),
  HermesInternal: {hasPromise: () => true},
});
runInThisContext(source, file);
