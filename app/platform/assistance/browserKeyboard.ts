// What browsers leave to the page for those who use the keyboard alone.

/** Of what stands together, the arrow keys go from one to the next. */
const GROUPS: Record<string, string> = {tab: 'tablist', menuitem: 'menu', radio: 'radiogroup'};
const WAYS: Record<string, number> = {ArrowDown: 1, ArrowRight: 1, ArrowUp: -1, ArrowLeft: -1};

function goOn(event: KeyboardEvent): void {
  // With another key they are the browser's own.
  const way = event.altKey || event.ctrlKey || event.metaKey ? 0 : WAYS[event.key];
  const at = event.target as HTMLElement;
  const role = at.getAttribute('role') ?? '';
  const group = way && GROUPS[role] && at.closest(`[role=${GROUPS[role]}]`);
  if (!group) return;
  const all = [...group.querySelectorAll<HTMLElement>(`[role=${role}]`)];
  all[(all.indexOf(at) + way + all.length) % all.length].focus();
  event.preventDefault();
}

/** where the key went down that is held */
let pressed: EventTarget | null = null;

/**
 * What cannot be pressed now may have the keyboard all the same, and a card around it would take the key for its own. A key
 * that is held goes on in the window that it has opened.
 */
function holdBack(event: KeyboardEvent): void {
  const {key, repeat, target} = event;
  if (key !== 'Enter' && key !== ' ') return;
  if (!repeat) pressed = target;
  if (target === pressed && (target as HTMLElement).ariaDisabled !== 'true') return;
  event.preventDefault();
  event.stopPropagation();
}

/** More steps back than this lead nowhere that anybody remembers. */
const STEPS = 20;

const canTake = (element: HTMLElement) =>
  element.isConnected && element.checkVisibility() && !element.closest('[aria-hidden=true]');

interface OpenPage {
  holds(element: HTMLElement): boolean;
  /** Gives the keyboard to its beginning. */
  begin(): void;
}

/**
 * A button that goes, or cannot be pressed while its work runs, would leave the keyboard nowhere, and so would a field that
 * was filled in. It stays where it is, or goes back to where it was before on this page.
 */
function keepPlace(page: OpenPage): void {
  let steps: HTMLElement[] = [];
  /** Between two controls nothing has the keyboard, and nothing is lost. */
  let isMoving = false;
  let isLeaving = false;
  const look = () => {
    const last = steps.at(-1);
    if (!last || isMoving || document.activeElement !== document.body) return;
    // On a page that is covered now; the new one has a place for it.
    if (last.isConnected && !canTake(last)) return;
    // Only the browser's own mark keeps the keyboard away: the button still says that it is disabled.
    last.removeAttribute('disabled');
    const place = steps.findLast((step) => canTake(step) && (page.holds(step) || step.closest('[aria-modal]')));
    if (place) place.focus({preventScroll: true});
    else page.begin();
  };
  const arrive = ({target}: FocusEvent) => {
    isMoving = false;
    steps = [...steps.filter((step) => step !== target && step.isConnected), target as HTMLElement].slice(-STEPS);
  };
  const depart = ({relatedTarget}: FocusEvent) => {
    isMoving = !!relatedTarget;
    if (isMoving) return;
    if (isLeaving) steps = [];
    else queueMicrotask(look);
  };
  // Whoever presses beside everything, or goes on past the last control, wants nothing to have it.
  const leave = ({type, key}: Partial<KeyboardEvent>) => {
    isLeaving = type === 'mousedown' || key === 'Tab';
    setTimeout(() => {
      isLeaving = false;
    });
  };
  // Before the app hears of it, and changes the page.
  const listeners = {focusin: arrive, focusout: depart, mousedown: leave, keydown: leave};
  for (const [name, listener] of Object.entries(listeners)) {
    document.addEventListener(name, listener as EventListener, true);
  }
  new MutationObserver(look).observe(document.body, {childList: true, subtree: true, attributeFilter: ['disabled']});
}

/** Begins with the first use of the key that goes from control to control. */
export function helpKeyboard(page: OpenPage): void {
  const begin = ({key}: KeyboardEvent) => {
    if (key !== 'Tab') return;
    document.removeEventListener('keydown', begin, true);
    document.addEventListener('keydown', goOn);
    document.addEventListener('keydown', holdBack, true);
    keepPlace(page);
  };
  // Not every control lets its keys through.
  document.addEventListener('keydown', begin, true);
}
