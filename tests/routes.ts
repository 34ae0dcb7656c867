import type {App} from './app';

/** Opens a page that nothing in the app leads to, with all that the app has stored so far. */
export async function openRoute({page}: Pick<App, 'page'>, name: string) {
  // What has changed is stored a moment later.
  await page.waitForTimeout(2000);
  const url = new URL(page.url());
  url.searchParams.set('gallery', 'routes');
  await page.goto(url.href);
  // The list is longer than the window, and a finger's way there takes long.
  await page.getByRole('button', {name, exact: true}).dispatchEvent('click');
}
