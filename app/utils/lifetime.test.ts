import {setFlagsFromString} from 'node:v8';
import {runInNewContext} from 'node:vm';
import {expect, test} from 'vitest';
import {createLifetime} from './lifetime';

test('what lasts for hours keeps nothing of the work that is done, and ends what is not', async () => {
  setFlagsFromString('--expose_gc');
  const {end, whileOpen} = createLifetime();
  const given = new WeakRef((await whileOpen(Promise.resolve({}))) as object);
  const endless = whileOpen(new Promise(() => undefined));
  await new Promise((resolve) => setTimeout(resolve));
  runInNewContext('gc')();
  expect(given.deref()).toBeUndefined();
  end(new Error('over'));
  await expect(endless).rejects.toThrow('over');
  await expect(whileOpen(Promise.resolve())).rejects.toThrow('over');
});
