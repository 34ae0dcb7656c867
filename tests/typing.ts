import {expect} from 'vitest';
import type {App} from './app';

/** buttons that lie over every page of the gallery */
export const ofGallery = /^(All routes|..-..|× .*)$/;
/** It is drawn down with a finger. */
const hidden = 'Refresh';
/** Until the page has made room and its lists have scrolled, ms. */
const SETTLED = 150;

/** What the keyboard keeps from whoever types into the field that has it: the field itself, or buttons around it. */
const covered = ({page}: Pick<App, 'page'>) =>
  page.evaluate(() => {
    const keyboard = document.getElementById('softKeyboard');
    const edge = keyboard?.getBoundingClientRect().top ?? 0;
    const isFree = (element: Element) => {
      const {left, top, right, bottom} = element.getBoundingClientRect();
      const hit = document.elementFromPoint((left + right) / 2, (top + bottom) / 2);
      return bottom <= edge && !!hit && (element.contains(hit) || hit.contains(element));
    };
    const {activeElement: field} = document;
    if (!field || !keyboard?.checkVisibility()) return ['the keyboard itself'];
    if (!isFree(field)) return ['the field itself'];
    const dialog = field.closest('[role=dialog]');
    const buttons = (dialog ?? document).querySelectorAll('[role=button]');
    return [...(dialog?.querySelectorAll('[role=heading]') ?? []), ...buttons]
      .filter((button) => button.checkVisibility() && !button.closest('[aria-hidden=true]'))
      .filter((button) => {
        // A finger may scroll to it.
        button.scrollIntoView({block: 'nearest'});
        return !isFree(button);
      })
      .map((button) => button.ariaLabel ?? button.textContent);
  });

/** Touches every field in sight, one after the other. Gives how many there are. */
export async function typeEverywhere(app: Pick<App, 'page' | 'shoot'>, name: string): Promise<number> {
  const {page, shoot} = app;
  // Those of the page below a dialog are out of reach.
  const dialogs = page.locator('[aria-modal=true]');
  const place = (await dialogs.count()) ? dialogs.last() : page;
  const inputs = place.locator('input:not([readonly]):visible, textarea:not([readonly]):visible');
  const fields = await inputs.elementHandles();
  for (const [index, field] of fields.entries()) {
    const label = await field.getAttribute('aria-label');
    await field.click();
    await page.waitForTimeout(SETTLED);
    await shoot(`typing-${name}-${index}`);
    const found = await covered(app);
    expect(
      found.filter((text) => !ofGallery.test(text) && text !== hidden),
      `${name}, ${label}`,
    ).toEqual([]);
  }
  return fields.length;
}
