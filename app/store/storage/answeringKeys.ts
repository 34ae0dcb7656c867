import type {KeyStore} from '../../platform/keyStore/types';

const TICK_MS = 1000;
/** Much longer than a phone takes from one answer to the next. */
const MOST_TICKS = 10;

/**
 * Some phones leave a question about a key without an answer for good, and everything behind it would wait for that. Such a
 * question fails, and until it is answered after all each further one about this key fails at once.
 */
export function answeringKeys(keys: KeyStore): KeyStore {
  const silent = new Set<string>();
  /** Large texts that are opened together have their answers one after the other. */
  let answers = 0;

  function ask(name: string, question: () => Promise<string>): Promise<string> {
    const failure = () => new Error(`The phone does not answer about the key ${name}.`);
    if (silent.has(name)) return Promise.reject(failure());
    return new Promise((resolve, reject) => {
      let ticks = 0;
      let before = answers;
      // They are counted, as the time in which the phone has put the app to sleep is none.
      const timer = setInterval(() => {
        ticks = answers === before ? ticks + 1 : 0;
        before = answers;
        if (ticks < MOST_TICKS) return;
        clearInterval(timer);
        silent.add(name);
        reject(failure());
      }, TICK_MS);
      const end = () => {
        answers++;
        clearInterval(timer);
        silent.delete(name);
      };
      question().finally(end).then(resolve, reject);
    });
  }

  return {
    seal: (name, text) => ask(name, () => keys.seal(name, text)),
    open: (name, sealed) => ask(name, () => keys.open(name, sealed)),
  };
}
