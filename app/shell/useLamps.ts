import {useIsFocused} from '@react-navigation/native';
import {useEffect, useRef, useState} from 'react';
import {useSelector} from 'react-redux';
import type {Room} from '../mesh/lampsOnView';
import {linkRest} from '../mesh/linkRest';
import {ordersOf} from '../mesh/orders';
import type {RootState} from '../store/rootReducer';

/** until the lamps have answered, or hardly will */
const ASKING_MS = 1500;

const useDriver = () => useSelector(({device}: RootState) => device.meshModule);

/**
 * What others switch shows by itself, as long as the page is on view. Under cloud control the server tells it, and the
 * phone looks for no link of its own.
 */
export function useWatchedLamps(isCloudCtrl: boolean): void {
  const driver = useDriver();
  const isOnView = useIsFocused();
  useEffect(() => (isOnView && isCloudCtrl ? linkRest.begin() : undefined), [isOnView, isCloudCtrl]);
  useEffect(() => (driver && isOnView ? ordersOf(driver).watch() : undefined), [driver, isOnView]);
}

/**
 * The same for the rows of a long list that can be seen. Gives what the list calls with them, as often as one scrolls.
 * `isIdle`: nobody sees the list, or the server tells how they are.
 */
export function useWatchedRows(isIdle: boolean): (rows: readonly (number | Room)[]) => void {
  const driver = useDriver();
  const isOnView = useIsFocused();
  const seen = useRef<readonly (number | Room)[]>([]);
  const end = useRef<() => void>(undefined);
  // A list that is hidden goes on calling what it got when it was drawn last.
  const watched = useRef<typeof driver>(undefined);
  watched.current = isOnView && !isIdle ? driver : undefined;
  const watch = () => {
    end.current?.();
    end.current = watched.current && ordersOf(watched.current).watch(seen.current);
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: what it reads is the newest
  useEffect(() => {
    watch();
    return () => end.current?.();
  }, [driver, isOnView, isIdle]);
  return (rows) => {
    seen.current = rows;
    watch();
  };
}

/** For lists that the user pulls down: the lamps tell how they are. */
export function useAskingLamps() {
  const driver = useDriver();
  const [isAsking, setAsking] = useState(false);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);
  return {
    isAsking,
    askLamps(): void {
      if (driver) ordersOf(driver).askAll();
      setAsking(true);
      clearTimeout(timer.current);
      timer.current = setTimeout(() => setAsking(false), ASKING_MS);
    },
  };
}
