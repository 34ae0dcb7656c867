import type {Page} from 'playwright-core';

/** Texts that are wider than their room, or stand outside the window. */
export const cutTexts = (page: Page) =>
  page.evaluate(() =>
    [...document.querySelectorAll('[dir=auto]')]
      .filter((element) => {
        const {left, right, width} = element.getBoundingClientRect();
        const isCut =
          element.scrollWidth > element.clientWidth + 1 && getComputedStyle(element).overflowX !== 'visible';
        return width && (isCut || left < -1 || right > innerWidth + 1);
      })
      .map(({textContent}) => textContent),
  );

/** The same for what stands in empty fields, which cannot wrap. */
export const cutHints = (page: Page) =>
  page.evaluate(() => {
    const pen = document.createElement('canvas').getContext('2d') as CanvasRenderingContext2D;
    const isCut = (field: HTMLInputElement) => {
      pen.font = getComputedStyle(field).font;
      return pen.measureText(field.placeholder).width > field.clientWidth + 1;
    };
    return [...document.querySelectorAll('input')]
      .filter((field) => field.clientWidth && isCut(field))
      .map(({placeholder}) => placeholder);
  });
