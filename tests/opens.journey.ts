import {expect} from 'vitest';
import {journey} from './app';

for (const size of ['large', 'small'] as const) {
  journey(`the app opens on a ${size} phone`, {size}, async ({page, shoot}) => {
    await expect.poll(() => page.locator('#root').innerText(), {timeout: 10_000}).not.toBe('');
    await shoot(`opens-${size}`);
  });
}
