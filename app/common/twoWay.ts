type TwoWay<Codes extends Record<string, number>> = Readonly<Codes> & {
  readonly [code: number]: keyof Codes | undefined;
};

/** A table that gives the code for a name and the name for a code. */
export function twoWay<const Codes extends Record<string, number>>(codes: Codes): TwoWay<Codes> {
  const names = Object.fromEntries(Object.entries(codes).map(([name, code]) => [code, name]));
  return {...names, ...codes} as TwoWay<Codes>;
}
