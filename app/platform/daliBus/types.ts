export interface DaliBusHandlers {
  /** one to three bytes that somebody has put on a bus, this app's own included */
  seen(port: number, bytes: number[]): void;
  shortCircuit(port: number): void;
}

/** The wired DALI buses of the panel computer. Frames are those of IEC 62386. */
export interface DaliBus {
  readonly available: boolean;
  readonly busCount: number;
  /** where the operating system has the bus */
  pathOf(port: number): string | undefined;
  /** Puts a forward frame of two or three bytes on the bus. Gives the byte that a lamp answers, if one does. */
  send(port: number, frame: readonly number[]): Promise<number | undefined>;
  /** Returns how to end it. */
  listen(handlers: DaliBusHandlers): () => void;
}
