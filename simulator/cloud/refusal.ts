/** An answer that is no success; `items` is its body. */
export class Refusal extends Error {
  constructor(
    readonly status: number,
    readonly items: Record<string, string>[] = [],
  ) {
    super(items[0]?.error ?? items[0]?.errCode ?? String(status));
  }
}

/** With a text that is shown as it is. */
export function refuse(error: string, status = 400): never {
  throw new Refusal(status, [{error}]);
}

/** With the key of a text that the app has in its languages. */
export function refuseWith(errCode: string, keyWord: string): never {
  throw new Refusal(400, [{errCode, keyWord}]);
}

/** Whatever belongs to somebody else is not there either. */
export function found<T>(thing: T | undefined, what: string): T {
  return thing ?? refuse(`This ${what} does not exist.`, 404);
}
