/** Command lines with root rights, on the panel computer alone. */
export interface Shell {
  readonly available: boolean;
  run(line: string): Promise<string>;
}
