export function arraysEqual<T>(a: readonly T[], b: readonly T[]): boolean {
  return a.length === b.length && a.every((element, i) => element === b[i]);
}

export function getKeyByValue<T extends object>(record: T, value: unknown): keyof T | undefined {
  return (Object.keys(record) as (keyof T)[]).find((key) => record[key] === value);
}

export function padArrayToLength<T = number>({
  arr,
  targetLength = 8,
  fillValue = 0 as T,
}: {
  arr: readonly T[];
  targetLength?: number;
  fillValue?: T;
}): T[] {
  return Array.from({length: targetLength}, (_, i) => (i < arr.length ? arr[i] : fillValue));
}
