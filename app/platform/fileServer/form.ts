/** Takes the bytes of one form field as they come. */
export type Sink = (piece: Uint8Array) => void;

/** Headers of a field may be this long, in bytes. */
const HEAD_LIMIT = 8192;

export const bytesOf = (text: string) => new TextEncoder().encode(text);

export function find(data: Uint8Array, wanted: Uint8Array): number {
  for (let at = data.indexOf(wanted[0]); at >= 0; at = data.indexOf(wanted[0], at + 1)) {
    if (at + wanted.length > data.length) return -1;
    if (wanted.every((byte, i) => data[at + i] === byte)) return at;
  }
  return -1;
}

export function joined(a: Uint8Array, b: Uint8Array): Uint8Array {
  const both = new Uint8Array(a.length + b.length);
  both.set(a);
  both.set(b, a.length);
  return both;
}

/**
 * Reads a "multipart/form-data" body that comes in pieces of any size and keeps no more of it than a boundary.
 * `open` gets the name of each field and says who takes it. The returned function takes a piece and tells whether the
 * form is complete; it throws when this is no form.
 */
export function formReader(
  boundary: string,
  open: (name: string, fileName?: string) => Sink,
): (piece: Uint8Array) => boolean {
  const delimiter = bytesOf(`\r\n--${boundary}`);
  const headEnd = bytesOf('\r\n\r\n');
  // The first boundary stands at the very start, without the line end of the others.
  let rest: Uint8Array = bytesOf('\r\n');
  let sink: Sink | undefined = () => undefined;
  let complete = false;

  /** false: more bytes are needed */
  function step(): boolean {
    if (sink) {
      const end = find(rest, delimiter);
      const sure = end < 0 ? Math.max(0, rest.length - delimiter.length + 1) : end;
      if (sure) sink(rest.slice(0, sure));
      rest = rest.slice(end < 0 ? sure : end + delimiter.length);
      if (end >= 0) sink = undefined;
      return end >= 0;
    }
    if (rest.length < 2) return false;
    complete = rest[0] === 0x2d && rest[1] === 0x2d;
    if (complete) return false;
    const end = find(rest, headEnd);
    if (end < 0 && rest.length > HEAD_LIMIT) throw new Error('The form is broken.');
    if (end < 0) return false;
    const head = new TextDecoder().decode(rest.slice(0, end));
    const value = (name: string) => head.match(new RegExp(`[; ]${name}="([^"]*)"`, 'i'))?.[1];
    rest = rest.slice(end + headEnd.length);
    sink = open(value('name') ?? '', value('filename'));
    return true;
  }

  return (piece) => {
    rest = joined(rest, piece);
    while (!complete && step());
    return complete;
  };
}
