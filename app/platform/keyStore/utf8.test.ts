/*
 * Covers both ways through `textOfUtf8`: plain texts unchanged, and others with their runs of
 * higher bytes decoded.
 */
import {expect, test} from 'vitest';
import {binaryText} from '../base64';
import {textOfUtf8} from './utf8';

test.each(['', 'Lamp '.repeat(100_000), `Küche 客厅 🔑 ห้อง${'Lamp '.repeat(100_000)}é`])(
  'a text comes back from its bytes with all its signs',
  (text) => expect(textOfUtf8(binaryText(new TextEncoder().encode(text))) === text).toBe(true),
);
