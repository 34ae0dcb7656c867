import type {Page} from 'playwright-core';

declare global {
  var hear: ((text: string) => void) | undefined;
}

/** Runs in the page: tells each line of each toast once. */
function listen() {
  const told = new WeakMap<Element, string>();
  new MutationObserver(() => {
    for (const line of document.querySelectorAll('[role=alert] [dir=auto]')) {
      const text = line.textContent?.replaceAll('\u200B', '') ?? '';
      if (told.get(line) !== text) globalThis.hear?.(text);
      told.set(line, text);
    }
  }).observe(document, {childList: true, subtree: true, characterData: true});
}

/** What toasts have said. On a busy machine they may come and go before anybody looks. */
export async function hearToasts(page: Page): Promise<string[]> {
  const said: string[] = [];
  await page.exposeFunction('hear', (text: string) => void said.push(text));
  await page.addInitScript(listen);
  return said;
}

/** As it stands on a page, where invisible signs let long MACs and addresses go on in the next line. */
export const onPage = (text: string | RegExp) =>
  typeof text === 'string' && /[:./@]/.test(text)
    ? new RegExp(text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&').replace(/[:./@]/g, '$&\u200B?'), 'i')
    : text;

export const matches = (wanted: string | RegExp) => (text: string) =>
  typeof wanted === 'string' ? text.toLowerCase().includes(wanted.toLowerCase()) : wanted.test(text);
