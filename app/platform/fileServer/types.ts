/**
 * Where to write a file that someone sends, or nothing to refuse it. Folder and name are the sender's own words: check
 * them.
 */
export type AcceptFile = (folder: string, name: string) => string | undefined;

/**
 * HTTP server that receives files from the local network: a POST to "/api/uploadtodir" with the form fields `path` and
 * `uploadfile`. It answers "Suss" when the whole file is in its place, else "fail".
 */
export interface FileServer {
  readonly available: boolean;
  /** text with which the server names itself */
  setVersion(text: string): void;
  /** Rejects when the port is taken. */
  start(port: number, accept: AcceptFile): Promise<void>;
  /** Takes away what is left of uploads to this place that were cut off by the end of the app. */
  clearParts(target: string): Promise<void>;
  stop(): void;
  isStarted(): boolean;
}
