import {createBreath} from '../../utils/breath';

/** elements of a long list that are written at once */
const PIECE = 50;

/** `JSON.stringify` for a large record: it lets the screen draw in between. The record must not change meanwhile. */
export async function toJsonGently(value: unknown): Promise<string> {
  const parts: string[] = [];
  const breath = createBreath();
  for (const part of pieces(value)) {
    parts.push(part);
    const pause = breath();
    if (pause) await pause;
  }
  return parts.join('');
}

function* pieces(value: unknown): Generator<string> {
  if (Array.isArray(value) && value.length) {
    let mark = '[';
    const step = value.length > PIECE ? PIECE : 1;
    for (let at = 0; at < value.length; at += step) {
      yield mark;
      if (step > 1) yield JSON.stringify(value.slice(at, at + step)).slice(1, -1);
      else yield* pieces(value[at]);
      mark = ',';
    }
    yield ']';
  } else if (isPlainRecord(value)) {
    let mark = '{';
    for (const key of Object.keys(value)) {
      const field = value[key];
      if (field === undefined || typeof field === 'function') continue;
      yield `${mark}${JSON.stringify(key)}:`;
      yield* pieces(field);
      mark = ',';
    }
    yield mark === '{' ? '{}' : '}';
  } else {
    yield JSON.stringify(value) ?? 'null';
  }
}

const isPlainRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && Object.getPrototypeOf(value) === Object.prototype;
