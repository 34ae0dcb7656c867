// What the engine's program brings, and what went wrong in it.

declare global {
  function print(text: string): void;
  function quit(): void;
  /** of Android; a new one where absent */
  var apiLevel: number | undefined;
}

export const system = {apiLevel: globalThis.apiLevel ?? 34};

/** Whatever of the phone is asked for without a stand-in: a step that fails names it. */
export const missing = new Set<string>();
export const errors: string[] = [];

export function fail(where: string, error: unknown): void {
  const {message = String(error), stack = ''} = error as Partial<Error>;
  const lines = stack.split('\n').filter((line) => /^\s+at /.test(line) && !/native\)|InternalBytecode/.test(line));
  const text = [`${where}: ${message}`, ...lines.slice(0, 12)].join('\n');
  errors.push(text);
  print(text);
}

export const nothing = () => undefined;

/** A table of functions that answer nothing, but for some. */
export const mostlySilent = (members: object, silent: unknown = nothing): object =>
  new Proxy(members, {get: (own, name) => Reflect.get(own, name) ?? (typeof name === 'string' ? silent : undefined)});

// Only names are sorted and compared with it.
if (!globalThis.Intl) {
  const plain = (text: string) => text.toLowerCase().normalize('NFD').replace(/\p{M}/gu, '');
  class Collator {
    compare = (one: string, other: string) => Number(plain(one) > plain(other)) - Number(plain(one) < plain(other));
  }
  Object.assign(globalThis, {Intl: {Collator}});
}
