import {useEffect, useRef, useState} from 'react';
import type {Actions} from '../../../cloud/actions';
import {createServerQuestion} from './serverQuestion';

/** The server of a login page: whether it is silent, and what goes on by itself when it answers again. */
export function useServer(actions: Actions) {
  const [isSilent, setSilent] = useState(false);
  const latest = useRef<object>(undefined);
  const waiting = useRef<() => void>(undefined);
  const [question] = useState(() =>
    createServerQuestion(actions, (silent) => {
      setSilent(silent);
      if (silent) return;
      const goOn = waiting.current;
      waiting.current = undefined;
      goOn?.();
    }),
  );

  /** The user does something. What is returned tells whether that is still the last thing he has done. */
  const forget = () => {
    const own = {};
    latest.current = own;
    waiting.current = undefined;
    return () => latest.current === own;
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: when the page closes
  useEffect(
    () => () => {
      forget();
      question.end();
    },
    [question],
  );
  return {
    isSilent,
    forget,
    /** Another server is chosen. */
    ask(address: string): void {
      forget();
      setSilent(false);
      question.ask(address);
    },
    /** To be told when a request got no answer. */
    wait(address: string, goOn?: () => void): void {
      waiting.current = goOn;
      setSilent(true);
      question.askAgain(address);
    },
  };
}
