import type {CodeSource} from '../../../app/platform/codeCamera/types';

const LOOK_EVERY_MS = 200;

/** What the phone's camera sees: the code that it is shown, nothing when that is taken away. */
export function createCamera() {
  let shown: string | undefined;
  const source: CodeSource = (seen) => {
    const timer = setInterval(() => {
      if (shown !== undefined) seen(shown);
    }, LOOK_EVERY_MS);
    return () => clearInterval(timer);
  };
  return {
    source,
    show(text?: string) {
      shown = text;
    },
  };
}
