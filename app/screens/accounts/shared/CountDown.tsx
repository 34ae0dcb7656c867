import {type Ref, useEffect, useImperativeHandle, useState} from 'react';
import {t} from '../../../configs/t';
import {uptime} from '../../../platform/uptime';
import {Button} from '../../../shell/widgets';

/** Seconds until another code may be asked for. */
export const CODE_PAUSE = 120;

export interface CountDownHandle {
  startCountDown: (seconds: number) => void;
}

interface CountDownProps {
  onPress: () => void;
  /** a code is being asked for */
  busy?: boolean;
  ref?: Ref<CountDownHandle>;
}

/** Asks for a code; then it counts the seconds until the next one may be asked for. */
export const CountDown = ({onPress, busy, ref}: CountDownProps) => {
  const [run, setRun] = useState<{seconds: number; since: number}>();
  const [left, setLeft] = useState(0);

  useImperativeHandle(ref, () => ({
    startCountDown(seconds) {
      setRun({seconds, since: uptime()});
      setLeft(seconds);
    },
  }));
  useEffect(() => {
    if (!run) return;
    const tick = () => {
      // Read from the clock, since a phone in the background may leave ticks out.
      const rest = run.seconds - Math.round((uptime() - run.since) / 1000);
      setLeft(rest);
      if (rest < 0) setRun(undefined);
    };
    const timer = setInterval(tick, 1000);
    return () => clearInterval(timer);
  }, [run]);

  return run ? (
    <Button kind="inField" label={`${left}${t('Second')}`} onPress={onPress} disabled />
  ) : (
    <Button kind="inField" label={t('GetVerificationCode')} onPress={onPress} busy={busy} />
  );
};
