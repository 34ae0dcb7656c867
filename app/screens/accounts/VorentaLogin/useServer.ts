import {useEffect, useRef, useState} from 'react';
import type {Actions} from '../../../cloud/actions';
import {createServerQuestion} from './serverQuestion';

/** The server of a login page: whether it is silent, and what goes on by itself when it answers again. */
export function useServer(actions: Actions) {
  const [isSilent, setSilent] = useState(false);
  const isOpen = useRef(true);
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
  useEffect(() => {
    isOpen.current = true;
    return () => {
      isOpen.current = false;
      question.end();
    };
  }, [question]);

  /** The user does something else. */
  const forget = () => {
    waiting.current = undefined;
  };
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
      if (!isOpen.current) return;
      waiting.current = goOn;
      setSilent(true);
      question.askAgain(address);
    },
  };
}
