/** Rounded to `n` decimals, halves up. */
export const fomatFloat = (x: number, n: number) => Math.round(x * 10 ** n) / 10 ** n;

export const normalize = (value: number, min = 0, max = 1) => Math.min(max, Math.max(min, value));
