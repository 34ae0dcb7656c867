import {useEffect, useRef, useState} from 'react';
import {NoAnswer} from '../../../platform/http/noAnswer';
import {useAgain} from '../../../shell/useAgain';
import type {AppBaseCfg} from '../../../store/utils';
import type {NameAndPassword} from '../shared/loginAtServer';
import {readUserFile} from './userFile';

/** Asks for the file of a login that got no answer until it can be had; then the login goes on by itself, once. */
export function useUserFile(appBaseCfg: AppBaseCfg, goOn: (form: NameAndPassword) => void) {
  const [waiting, setWaiting] = useState<NameAndPassword>();
  const [isAsking, setAsking] = useState(false);
  /** the form that the user wants to log in with */
  const latest = useRef<NameAndPassword>(undefined);
  const begin = (form?: NameAndPassword) => {
    latest.current = form;
    setWaiting(undefined);
  };
  useEffect(
    () => () => {
      latest.current = undefined;
    },
    [],
  );

  const ask = async (form: NameAndPassword) => {
    setAsking(true);
    const isSilent = await readUserFile(form.username, appBaseCfg).then(
      () => false,
      (failure) => failure instanceof NoAnswer,
    );
    setAsking(false);
    if (isSilent || latest.current !== form) return;
    goOn(form);
  };
  useAgain(!!waiting && !isAsking, () => void (waiting && ask(waiting)));

  return {
    isSilent: !!waiting,
    begin,
    /** The login with that form got no answer. */
    wait: (form: NameAndPassword) => latest.current === form && setWaiting(form),
    /** The user does something else. */
    forget: () => begin(),
  };
}
