/*
 * Feeds pieces of messages to one reassembly in order and compares what each piece gives, so that
 * a row shows not only which message is found but also at which piece.
 */
import {expect, test} from 'vitest';
import {createReassembly} from './reassembly';

const encode = (text: string) => new TextEncoder().encode(text);
const types = (pieces: (string | Uint8Array)[]) => {
  const reassembly = createReassembly();
  const messages = pieces.map((piece) => reassembly.take(typeof piece === 'string' ? encode(piece) : piece));
  return messages.map((message) => message && `${message.MsgType} ${message.Data ?? ''}`.trim());
};

/**
 * The character takes three bytes, at 23 to 25; a cut at 24 leaves one of them in the first piece.
 */
const lamp = encode('{"MsgType":"A","Data":"灯"}');

// A piece such as '12' is JSON by itself, yet belongs to what is pending.
test.each<[string, (string | Uint8Array)[], (string | undefined)[]]>([
  ['cut within a character', [lamp.slice(0, 24), lamp.slice(24)], [undefined, 'A 灯']],
  ['with a piece that is a number', ['{"MsgType":"A","Data":', '12', '3}'], [undefined, undefined, 'A 123']],
  ['with a piece that is an object', ['{"MsgType":"A","Data":[', '{}', ']}'], [undefined, undefined, 'A']],
  [
    'whole, behind one that broke off',
    ['{"MsgType":"A",', '{"MsgType":"B"}', '"Data":1}'],
    [undefined, 'B', undefined],
  ],
  ['behind rubbish', ['x', '7', '{}', 'null', '{"MsgType":"A"}'], [undefined, undefined, undefined, undefined, 'A']],
])('finds a message %s', (_, pieces, expected) => expect(types(pieces)).toEqual(expected));
