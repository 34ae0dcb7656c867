// What the phone's engine and the packages around it add to ES2022. Whatever else browsers know is missing there, and
// the types of the phone half tell so.

interface Array<T> {
  findLast<S extends T>(fits: (value: T, index: number) => value is S): S | undefined;
  findLast(fits: (value: T, index: number) => unknown): T | undefined;
}

interface ReadonlyArray<T> {
  findLast<S extends T>(fits: (value: T, index: number) => value is S): S | undefined;
  findLast(fits: (value: T, index: number) => unknown): T | undefined;
}

declare class TextEncoder {
  encode(text?: string): Uint8Array<ArrayBuffer>;
}

declare class TextDecoder {
  decode(bytes?: ArrayBuffer | ArrayBufferView): string;
}

interface FormData {
  append(name: string, value: Blob, fileName: string): void;
}

declare function atob(base64: string): string;
declare function btoa(binary: string): string;
declare function structuredClone<T>(value: T): T;
declare function requestIdleCallback(work: () => void, options?: {timeout: number}): number;
declare function cancelIdleCallback(id: number): void;
declare const performance: {now(): number; readonly memory?: {readonly usedJSHeapSize?: number | null}};

/** Promises are settled by it without a value. */
declare function setTimeout(work: (nothing: undefined) => void, ms?: number): number;

/** in browsers alone */
declare var location: {readonly search: string} | undefined;
