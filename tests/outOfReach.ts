/*
 * Runs inside the browser page and returns sentences about what a user could not see, read or
 * press there; an empty array means nothing was found. Everything rests on boxes in window
 * coordinates: a box is cut down by the window and by clipping ancestors, and what remains is
 * compared with limits. Lists, overlapping texts and broken words are judged where the page
 * stands. Controls come last, because each one is first scrolled towards the middle of its lists,
 * and the old positions are put back before the next is measured.
 */
import type {Page} from 'playwright-core';

/**
 * What a page shows and nobody can use: controls without room, outside the window or under something else, lists too low to
 * scroll in, texts that lie on each other or break their words into pieces.
 */
export const outOfReach = (page: Page) =>
  page.evaluate(async () => {
    // Text measured before its fonts have loaded would have the widths and line breaks of a
    // fallback font.
    await document.fonts.ready;
    type Box = Pick<DOMRect, 'left' | 'top' | 'right' | 'bottom'>;
    /** Lower than this, a list shows no whole row. */
    const LOWEST_LIST = 88;
    const found: string[] = [];
    // With a modal window open, just the last one in document order is examined. The page behind
    // it is covered on purpose, and its controls would otherwise be reported as lying under
    // something.
    const top = [...document.querySelectorAll('[aria-modal=true]')].at(-1) ?? document.body;
    const isHidden = (element: Element) =>
      !element.checkVisibility({visibilityProperty: true, opacityProperty: true}) ||
      !!element.closest('[aria-hidden=true], [inert]');
    const all = (selector: string) => [...top.querySelectorAll(selector)].filter((element) => !isHidden(element));
    const nameOf = (element: Element) =>
      (element.getAttribute('aria-label') || element.textContent || element.getAttribute('role') || '').slice(0, 60);
    // Ancestors that scroll in either direction, the nearest first and the element itself left
    // out. The scrolling of controls below relies on this order.
    const scrollers = (element: Element): Element[] => {
      const {parentElement: parent} = element;
      if (!parent) return [];
      const {overflowX, overflowY} = getComputedStyle(parent);
      const scrolls = [overflowX, overflowY].some((flow) => flow === 'auto' || flow === 'scroll');
      return [...(scrolls ? [parent] : []), ...scrollers(parent)];
    };
    const scrollsSideways = (element: Element) => /auto|scroll/.test(getComputedStyle(element).overflowX);
    // Boxes that do not meet give a right smaller than left or a bottom smaller than top. Callers
    // therefore compare sizes with a limit, and a negative size counts as nothing to see.
    const within = (inner: Box, outer: Box): Box => ({
      left: Math.max(inner.left, outer.left),
      top: Math.max(inner.top, outer.top),
      right: Math.min(inner.right, outer.right),
      bottom: Math.min(inner.bottom, outer.bottom),
    });
    /** The part of it that can be seen where the page stands. */
    const seen = (element: Element, box: Box = element.getBoundingClientRect()): Box => {
      let rest = within(box, {left: 0, top: 0, right: innerWidth, bottom: innerHeight});
      // The walk begins at the element itself, so a text range is also cut by the clipping of its
      // own element.
      for (let part: Element | null = element; part; part = part.parentElement)
        if (getComputedStyle(part).overflow !== 'visible') rest = within(rest, part.getBoundingClientRect());
      return rest;
    };
    const middle = ({left, top, right, bottom}: Box) => ({x: (left + right) / 2, y: (top + bottom) / 2});

    for (const list of all('div')) {
      const {overflowY} = getComputedStyle(list);
      if (overflowY !== 'auto' && overflowY !== 'scroll') continue;
      const {top, bottom} = seen(list);
      // The spare pixel allows for rounding of the two heights. A list with 300 of content and 60
      // in sight is reported, one with 88 in sight is not.
      if (list.scrollHeight > list.clientHeight + 1 && bottom - top < LOWEST_LIST)
        found.push(`a list of ${list.scrollHeight} is ${Math.round(bottom - top)} high: ${nameOf(list)}`);
    }

    const words = all('[dir=auto]:not(input, textarea)').filter(({textContent}) => textContent?.trim());
    const boxes = words.flatMap((element) => {
      // A range measures the contents, while the element's own box may be much wider than its
      // words and would seem to touch its neighbours.
      const range = document.createRange();
      range.selectNodeContents(element);
      const {left, top, right, bottom} = seen(element, range.getBoundingClientRect());
      // Headings for screen readers show themselves only to those who come to them by keyboard.
      return element !== document.activeElement &&
        right - left > 2 &&
        bottom - top > 2 &&
        !element.closest('[role=alert]')
        ? [{element, left, top, right, bottom}]
        : [];
    });
    // Each pair is looked at once. Ancestors precede their descendants in document order, so
    // asking whether the first contains the second is enough to leave out nested texts.
    for (const [index, one] of boxes.entries())
      for (const other of boxes.slice(index + 1)) {
        const {left, top, right, bottom} = within(one, other);
        // Lines have some air above and below their letters.
        if (right - left > 3 && bottom - top > 7 && !one.element.contains(other.element))
          found.push(`"${nameOf(one.element)}" lies on "${nameOf(other.element)}"`);
      }
    for (const {element} of boxes) {
      const {firstChild} = element;
      if (!(firstChild instanceof Text)) continue;
      // Shorter words are passed over, as are scripts other than these two, some of which may
      // break between any two characters.
      for (const {0: word, index} of firstChild.data.matchAll(/[\p{Script=Latin}\p{Script=Cyrillic}]{4,}/gu)) {
        const range = document.createRange();
        range.setStart(firstChild, index);
        range.setEnd(firstChild, index + word.length);
        // A range has a rectangle for each line it touches, so the distinct tops count the lines:
        // tops of 100 and 118 make 2, and the word is reported as broken.
        const lines = new Set([...range.getClientRects()].map(({top}) => Math.round(top))).size;
        if (lines > 1) found.push(`"${word}" stands in ${lines} lines`);
      }
    }

    for (const control of all('[role=button], [role=checkbox], [role=switch], [role=radio], [role=slider], input')) {
      if (getComputedStyle(control).pointerEvents === 'none') continue;
      const places = scrollers(control).map((list) => ({list, left: list.scrollLeft, top: list.scrollTop}));
      // Inner lists move first. Both middles are measured anew for each list, since the scrolling
      // before has moved the control: with the control at 700 and the list at 400, the list
      // scrolls down by 300.
      for (const {list} of places) {
        const [at, room] = [middle(control.getBoundingClientRect()), middle(list.getBoundingClientRect())];
        // Scripts can scroll also where fingers cannot.
        list.scrollBy({left: scrollsSideways(list) ? at.x - room.x : 0, top: at.y - room.y, behavior: 'instant'});
      }
      const whole = control.getBoundingClientRect();
      const part = seen(control);
      const {x, y} = middle(part);
      const hit = document.elementFromPoint(x, y);
      const [width, height] = [part.right - part.left, part.bottom - part.top];
      // The first case that fits wins, so a control is named once at most. Without any size, the
      // later cases would have nothing to measure.
      if (whole.width < 1 || whole.height < 1) found.push(`no room: ${nameOf(control)}`);
      else if (width < Math.min(24, whole.width) - 1 || height < Math.min(24, whole.height) - 1)
        found.push(`cut to ${Math.round(width)} × ${Math.round(height)}: ${nameOf(control)}`);
      else if (width < whole.width - 2 && !places.some(({list}) => scrollsSideways(list)))
        found.push(`cut at its side: ${nameOf(control)}`);
      else if (hit && !control.contains(hit) && !hit.contains(control))
        found.push(`under "${nameOf(hit)}": ${nameOf(control)}`);
      for (const {list, left, top} of places) list.scrollTo({left, top, behavior: 'instant'});
    }
    return found;
  });
