import type {Page} from 'playwright-core';

/** Texts that are larger than their room, or stand outside the window where nothing scrolls to them. */
export const cutTexts = (page: Page) =>
  page.evaluate(async () => {
    await document.fonts.ready;
    const scrolls = (element: Element | null): boolean =>
      !!element && (getComputedStyle(element).overflowX === 'auto' || scrolls(element.parentElement));
    return [...document.querySelectorAll('[dir=auto]')]
      .filter((element) => {
        const {left, right, width} = element.getBoundingClientRect();
        const {overflowX, fontSize} = getComputedStyle(element);
        // What letters of some languages reach beyond their line is less than half of one.
        const isCut =
          overflowX !== 'visible' &&
          (element.scrollWidth > element.clientWidth + 1 ||
            element.scrollHeight > element.clientHeight + Number.parseFloat(fontSize) / 2);
        // Headings for screen readers alone are a point wide.
        return width > 1 && (isCut || ((left < -1 || right > innerWidth + 1) && !scrolls(element)));
      })
      .map(({textContent}) => textContent);
  });
