/*
 * Tests the two halves of the login by file: opening the record with a password, and fetching the
 * file without leaving a copy. Phone and network are replaced through provide, and the fake files
 * only note which paths exist.
 */
import {afterEach, expect, it} from 'vitest';
import {provide} from '../../../platform/backing';
import {encrypt} from '../../../utils/texts';
import {openUserFile, readUserFile} from './userFile';

let end = () => {};
// Called through an arrow function because end is replaced within a test; passing it directly
// would keep the empty one.
afterEach(() => end());

it('opens with the right password, which stays out of the login', () => {
  const file = JSON.stringify({email: 'ann@x.example', password: encrypt('sésame')});
  expect(openUserFile(file, 'sésame')).toEqual({email: 'ann@x.example'});
  expect(openUserFile(file, 'sesame')).toBeUndefined();
  // A file that holds no password opens for nobody, not even for an empty one.
  expect(openUserFile('{"email": "ann@x.example"}', '')).toBeUndefined();
});

it.each([
  ['readable', async () => '{}'],
  ['unreadable', () => Promise.reject(new Error('no text'))],
])('leaves no copy of a %s file behind, whatever the user is called', async (_, readText) => {
  // Holds the paths that were written or moved to and not removed since.
  const touched = new Set<string>();
  let removed = '';
  end = provide({
    http: async () => ({status: 200, bytes: async () => new Uint8Array()}) as never,
    files: {
      write: async (path) => void touched.add(path),
      move: async (_from, to) => void touched.add(to),
      readText,
      remove: async (path) => {
        touched.delete(path);
        removed = path;
      },
    },
  });
  const access = {
    ossAccesskeyId: 'id',
    ossAccesskeySecret: 's',
    ossEndPoint: 'https://oss.example',
    aiText2ImageUrl: '',
  };
  // A name full of path steps must not show up in any path on the phone. The unreadable case
  // rejects, which is expected; what counts is the tidying up.
  await readUserFile('../../databases/device', access).catch(() => undefined);
  expect(removed).toBe('/documents/login.json');
  // Names that merely begin with that of the copy are let through, so a download may use a
  // temporary file beside it.
  expect([...touched].filter((path) => !path.startsWith('/documents/login.json'))).toEqual([]);
});
