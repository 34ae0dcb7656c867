/** The phone's engine takes a typed array of this length as arguments in one go; spread, it goes byte by byte. */
const PIECE = 4096;

/** A character for each byte. */
export function binaryText(bytes: Uint8Array): string {
  const pieces: string[] = [];
  for (let i = 0; i < bytes.length; i += PIECE) {
    pieces.push(String.fromCharCode.apply(null, bytes.subarray(i, i + PIECE) as unknown as number[]));
  }
  return pieces.join('');
}

export const toBase64 = (bytes: Uint8Array): string => btoa(binaryText(bytes));

export function fromBase64(text: string): Uint8Array<ArrayBuffer> {
  const binary = atob(text);
  const bytes = new Uint8Array(binary.length);
  for (let i = 0; i < binary.length; i++) bytes[i] = binary.charCodeAt(i);
  return bytes;
}
