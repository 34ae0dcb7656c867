export interface HttpRequest {
  method?: string;
  headers?: Record<string, string>;
  body?: string | FormData | Uint8Array;
  signal?: AbortSignal;
  /** 0..1 */
  onUploadProgress?: (fraction: number) => void;
}

export interface HttpAnswer {
  status: number;
  statusText: string;
  header(name: string): string | null;
  text(): Promise<string>;
  json(): Promise<unknown>;
  bytes(): Promise<Uint8Array>;
}

/** Rejects only when there is no answer at all. */
export type Http = (url: string, request?: HttpRequest) => Promise<HttpAnswer>;
