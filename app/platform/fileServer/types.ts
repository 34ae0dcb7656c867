/** HTTP server that receives files from the local network, on the panel computer alone. */
export interface FileServer {
  readonly available: boolean;
  /** text with which the server names its version */
  setVersion(text: string): void;
  /**
   * `accept` is asked for each upload before a byte is written: it gets the form's folder and file name and returns
   * the path to write to, or nothing to refuse.
   */
  start(port: number, accept: (folder: string, name: string) => string | undefined): Promise<void>;
  stop(): Promise<void>;
  isStarted(): boolean;
}
