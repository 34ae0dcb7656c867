// Keeps what the app draws, and touches it as a finger does.

import {aside, later, live} from './clock';
import {fail, nothing} from './engine';

/**
 * A node of the drawn tree. React changes a page by cloning nodes, and a clone keeps tag and
 * instance, so the tag stands for the same view over all its copies.
 */
export interface View {
  tag: number;
  name: string;
  root: number;
  props: Record<string, unknown>;
  /** the app's own end of the view */
  instance: {stateNode?: {canonical?: unknown}};
  children: View[];
}

type Handler = (instance: unknown, type: string, payload: object) => void;

const WIDTH = 412;
const HEIGHT = 915;
/** points */
export const insets = {top: 24, left: 0, right: 0, bottom: 24};
export const frame = {x: 0, y: 0, width: WIDTH, height: HEIGHT};

/**
 * The latest picture of each window by its root tag. `completeRoot` replaces the whole list, so an
 * empty set leaves that window blank.
 */
const roots = new Map<number, View[]>();
/**
 * Tags that have had their first layout. A later clone has the same tag and is not told again,
 * even if its height has changed.
 */
const drawn = new Set<number>();
let handler: Handler = nothing;

function* below(views: View[]): Generator<View> {
  for (const view of views) {
    yield view;
    yield* below(view.children);
  }
}

/** To be told whenever the picture has changed. */
export const watchers = new Set<() => void>();

/** Pages under others stay drawn. */
const isHidden = ({props}: View) => props.activityState === 0 || props.display === 'none';
function* seen(views: View[]): Generator<View> {
  for (const view of views) {
    // Skips the children along with the view, so nothing on a covered page can be found or
    // pressed. `below` goes through hidden views as well, because they need their layout too.
    if (isHidden(view)) continue;
    yield view;
    yield* seen(view.children);
  }
}
/** What the user sees, from back to front. */
export const views = (): View[] => [...seen([...roots.values()].flat())];

/** Views that are gone hear nothing. */
export const send = ({tag, instance}: View, type: string, payload: object = {}): void => {
  // The payload is spread last, so a `target` in it would win over the tag.
  if (instance.stateNode?.canonical) handler(instance, type, {target: tag, ...payload});
};

function laidOut(view: View): void {
  if (drawn.has(view.tag)) return;
  drawn.add(view.tag);
  if (view.name === 'RNCSafeAreaProvider') later(() => send(view, 'topInsetsChange', {insets, frame}));
  // Only a number counts as a height: 56 gives a layout of 412 by 56, while a percentage or no
  // height gives the full 915.
  const height = typeof view.props.height === 'number' ? view.props.height : HEIGHT;
  if (view.props.onLayout) later(() => send(view, 'topLayout', {layout: {...frame, height}}));
}

const copy = (view: View, changes: Partial<View>): View => ({...view, ...changes});
const place = [0, 0, 100, 40];
/**
 * The callback gets 0, 0, 100, 40, 0, 0: position and size, then the position on the page. Callers
 * that want four values ignore the rest.
 */
const tell = (_: unknown, told: (...place: number[]) => void) => told(...place, 0, 0);

Object.assign(globalThis, {
  RN$LegacyInterop_UIManager_getConstants: () => ({ViewManagerNames: []}),
  RN$LegacyInterop_UIManager_getConstantsForViewManager: () => null,
  RN$LegacyInterop_UIManager_getDefaultEventTypes: () => ({}),
  nativeFabricUIManager: {
    createNode(tag: number, name: string, root: number, props: View['props'] | null, instance: View['instance']): View {
      return {tag, name, root, props: props ?? {}, instance, children: []};
    },
    // The list of children is copied because `appendChild` pushes into it in place. With a shared
    // list, building the next picture would alter the one on show.
    cloneNode: (view: View) => copy(view, {children: [...view.children]}),
    cloneNodeWithNewChildren: (view: View, children: View[] = []) => copy(view, {children: [...children]}),
    cloneNodeWithNewProps: (view: View, props: object) =>
      copy(view, {children: [...view.children], props: {...view.props, ...props}}),
    // The children are left out when there are none.
    cloneNodeWithNewChildrenAndProps: (view: View, ...given: [object] | [View[], object]) => {
      // The number of arguments decides: one alone is the props, and the copy ends up without
      // children. Props are laid over the old ones, so those not mentioned stay.
      const [children, props] = given.length === 1 ? [[], given[0]] : given;
      return copy(view, {children: [...children], props: {...view.props, ...props}});
    },
    createChildSet: () => [],
    appendChild(parent: View, child: View) {
      parent.children.push(child);
      return parent;
    },
    appendChildToSet: (set: View[], child: View) => void set.push(child),
    completeRoot(root: number, set: View[]) {
      // Set before the watchers are called, so that a watcher asking for `views` gets the new
      // picture. The layout events go through `later` and do not reach React in the midst of its
      // commit.
      roots.set(root, set);
      aside(() => {
        for (const view of below(set)) laidOut(view);
      });
      for (const look of watchers) look();
    },
    registerEventHandler(given: Handler) {
      handler = given;
    },
    measure: tell,
    measureInWindow: tell,
    // The callback for failure comes before the one for success, and the view to measure against
    // makes no difference to the result.
    measureLayout: (view: unknown, _relative: unknown, _failed: unknown, told: typeof nothing) => tell(view, told),
    getBoundingClientRect: () => place,
    compareDocumentPosition: () => 0,
    findNodeAtPoint: (_view: unknown, _x: number, _y: number, told: (view: null) => void) => told(null),
    findShadowNodeByTag_DEPRECATED: () => null,
    setNativeProps: nothing,
    dispatchCommand: nothing,
    sendAccessibilityEvent: nothing,
    setIsJSResponder: nothing,
    configureNextLayoutAnimation: nothing,
    unstable_DefaultEventPriority: 32,
    unstable_DiscreteEventPriority: 2,
    unstable_ContinuousEventPriority: 8,
    unstable_IdleEventPriority: 536870912,
    unstable_getCurrentEventPriority: () => 32,
  },
});

/** As it is read: places where a line may break are not seen. */
const textOf = ({props}: View): string => String(props.text ?? '').replaceAll('\u200B', '');

/**
 * Each piece of raw text is an entry of its own: a line made of a fixed word and a value gives two
 * entries.
 */
export const texts = (): string[] => views().flatMap((view) => (view.name === 'RCTRawText' ? textOf(view) : []));

export const labelOf = ({props}: View): string => String(props.accessibilityLabel ?? '');

/** The foremost view with this label or text. */
export function find(label: string, role?: string): View {
  // The match is exact and goes one level deep: the view's own label, or the text of a direct
  // child.
  const isCalled = (view: View) => labelOf(view) === label || view.children.some((child) => textOf(child) === label);
  // Views come from back to front and parents before their children, so the last match is the
  // foremost and innermost. A role is needed to get a control rather than a text of the same name
  // inside it.
  const found = views().findLast((view) => isCalled(view) && (!role || view.props.role === role));
  if (!found) throw new Error(`Nothing is called "${label}". The page shows: ${texts().join(' | ').slice(0, 800)}`);
  return found;
}

export async function touch(view: View): Promise<void> {
  const at = {identifier: 0, pageX: 5, pageY: 5, locationX: 5, locationY: 5, timestamp: Date.now(), target: view.tag};
  // At the end of a touch the finger is only among the changed ones; at the start it must also be
  // in `touches`, from which React counts the fingers that are down.
  const lifted = {...at, changedTouches: [at], touches: [], targetTouches: []};
  try {
    send(view, 'topTouchStart', {...lifted, touches: [at], targetTouches: [at]});
    await live(50);
    send(view, 'topTouchEnd', lifted);
  } catch (error) {
    fail(`the touch of ${labelOf(view)}`, error);
  }
  await live(500);
}

export const press = (label: string): Promise<void> => touch(find(label));

export async function type(label: string, text: string): Promise<void> {
  const field = views().find((view) => view.name === 'AndroidTextInput' && labelOf(view) === label);
  if (!field) throw new Error(`No field is called "${label}".`);
  send(field, 'topFocus');
  // The text arrives in one change and stands for the whole content, so typing into a filled field
  // replaces what was there.
  send(field, 'topChange', {text, eventCount: 1});
  await live(100);
}
