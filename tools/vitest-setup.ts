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
