/** A field of a multipart form: a text, or a file by its path. */
export type FormField = {name: string; value: string} | {name: string; path: string; fileName: string; type?: string};

export interface HttpRequest {
  method?: string;
  headers?: Record<string, string>;
  body?: string | Uint8Array;
  /** sent as "multipart/form-data" in place of `body`; the header is set here */
  form?: FormField[];
  /** also for other origins */
  cookies?: boolean;
  signal?: AbortSignal;
  /** It ends when nothing has gone out or come in for so long. A long transfer that goes on is none of that. */
  silentMs?: number;
  /** An answer that grows longer is given up on the way. Browsers count compressed ones as they are sent. */
  mostBytes?: number;
  /** for forms; both in bytes */
  onUploadProgress?: (sent: number, total: number) => void;
}

export interface HttpAnswer {
  status: number;
  statusText: string;
  header(name: string): string | null;
  /** The body can be read once. */
  text(): Promise<string>;
  json(): Promise<unknown>;
  bytes(): Promise<Uint8Array>;
}

/** Rejects only when there is no answer at all. It never ends by itself: give a signal, or say how long it may be silent. */
export type Http = (url: string, request?: HttpRequest) => Promise<HttpAnswer>;
