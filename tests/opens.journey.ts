/*
 * Starts the app at both sizes and waits until its root holds text.
 */
import {journey} from './app';

for (const size of ['large', 'small'] as const) {
  journey(`the app opens on a ${size} phone`, {size}, async ({page, shoot}) => {
    await page.locator('#root').filter({hasText: /./}).waitFor();
    await shoot(`opens-${size}`);
  });
}
