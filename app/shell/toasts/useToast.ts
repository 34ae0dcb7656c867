import {useEffect, useRef, useState} from 'react';
import {Animated} from 'react-native';
import {toasts} from '../../platform/toasts';
import type {ToastHandlers} from '../../platform/toasts/types';
import {useNativeDriver} from '../widgets/motion';

type Toast<K extends keyof ToastHandlers> = Parameters<NonNullable<ToastHandlers[K]>>[0];

/** What this window has to show of one kind. It stays until it has faded away; `isShown` ends before. */
export function useToast<K extends keyof ToastHandlers>(kind: K, fadeMs: number) {
  const [toast, setToast] = useState<Toast<K>>(null);
  const [isShown, setShown] = useState(false);
  const opacity = useRef(new Animated.Value(0)).current;
  useEffect(() => {
    const draw = (next: Toast<K>) => {
      setShown(!!next);
      if (next) setToast(next);
      Animated.timing(opacity, {toValue: next ? 1 : 0, duration: fadeMs, useNativeDriver}).start(
        // A fade that a newer toast has cut short must not take that one away.
        ({finished}) => finished && !next && setToast(null),
      );
    };
    return toasts.host({[kind]: draw});
  }, [kind, fadeMs, opacity]);
  return {toast, isShown, opacity};
}
