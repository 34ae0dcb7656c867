import {readFileSync} from 'node:fs';
import {createRequire} from 'node:module';
import type {Page} from 'playwright-core';

const source = readFileSync(createRequire(import.meta.url).resolve('axe-core/axe.min.js'), 'utf8');

/**
 * What would keep people from using the page who hear it, use the keyboard or see little. Colours can be judged only when
 * nothing fades in or out.
 */
export async function barriers(page: Page, isStill = true): Promise<string[]> {
  if (!(await page.evaluate('!!globalThis.axe'))) await page.evaluate(source);
  return page.evaluate(async (hasContrast) => {
    const {axe} = globalThis as unknown as {axe: typeof import('axe-core')};
    const {violations} = await axe.run(
      // Toasts go away after a moment, and their texts stand on the rows too. Windows below another one are out of reach.
      {exclude: ['[role=alert]', '[aria-modal]:not([role])']},
      {
        resultTypes: ['violations'],
        runOnly: ['wcag2a', 'wcag2aa', 'wcag21a', 'wcag21aa', 'best-practice'],
        // It misses the comma that is read between two texts of a row.
        rules: {'label-content-name-mismatch': {enabled: false}, 'color-contrast': {enabled: hasContrast}},
      },
    );
    return violations
      .filter(({impact}) => impact === 'serious' || impact === 'critical')
      .flatMap(({id, nodes}) => nodes.map(({html}) => `${id}: ${html.slice(0, 200)}`));
  }, isStill);
}
