/** Prints what a benchmark has measured, several times where chance plays a part. */
export function figure(name: string, values: number[], unit: string) {
  const sorted = values.toSorted((a, b) => a - b);
  const [least, median, most] = [0, sorted.length >> 1, sorted.length - 1].map((i) => sorted[i]?.toFixed(0));
  console.log(`${name}: ${median} ${unit} (${least} to ${most} in ${values.length} runs)`);
}
