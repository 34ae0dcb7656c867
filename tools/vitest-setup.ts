import {vi} from 'vitest';

process.env.EXPO_OS = 'web';
globalThis.ResizeObserver ??= class {
  observe() {}
  unobserve() {}
  disconnect() {}
};

// The usual second is too short on a machine that also builds the app.
const {waitFor} = vi;
vi.waitFor = (check, options = 20_000) => waitFor(check, options);

// It has no canvas, and would say so each time that one is asked for.
if (globalThis.HTMLCanvasElement) HTMLCanvasElement.prototype.getContext = () => null;

// The newest Node.js has one of its own, which keeps nothing and hides that of the page.
const {jsdom} = globalThis as {jsdom?: {window: Window}};
if (jsdom) Object.defineProperty(globalThis, 'localStorage', {value: jsdom.window.localStorage, configurable: true});
