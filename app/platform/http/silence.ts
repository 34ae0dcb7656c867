import {NoAnswer} from './noAnswer';
import type {HttpRequest} from './types';

export type Silence = ReturnType<typeof watchSilence>;

/** Ends a request that nothing is heard of any more, as well as one that its own signal ends. */
export function watchSilence({signal, silentMs}: Pick<HttpRequest, 'signal' | 'silentMs'>) {
  const ending = new AbortController();
  let timer: ReturnType<typeof setTimeout> | undefined;
  let isSilent = false;
  const abort = () => ending.abort();
  if (signal?.aborted) abort();
  signal?.addEventListener('abort', abort);

  function over(): void {
    clearTimeout(timer);
    signal?.removeEventListener('abort', abort);
  }
  /** Something was heard. */
  function heard(): void {
    clearTimeout(timer);
    if (silentMs === undefined) return;
    timer = setTimeout(() => {
      isSilent = true;
      abort();
    }, silentMs);
  }
  heard();
  return {
    signal: ending.signal,
    heard,
    over,
    /** why it was ended from here; nothing where it was not */
    failure: (cause?: unknown) =>
      ending.signal.aborted ? new NoAnswer(isSilent ? 'silent' : 'ended', cause) : undefined,
  };
}
