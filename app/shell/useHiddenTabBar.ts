import type {NavigationProp, ParamListBase} from '@react-navigation/native';
import {useEffect} from 'react';
import {config} from '../configs/config';

type Page = Pick<NavigationProp<ParamListBase>, 'getParent'> & {
  addListener?(event: 'beforeRemove', handler: () => void): () => void;
  getState?(): {key: string} | undefined;
};

/** Pages that want the whole window, by the stack of their tab. */
const hiding = new Map<string | undefined, Set<object>>();

/** Gives a page the whole window for as long as it is open; `hidden` false leaves the tab bar as it is. */
export const useHiddenTabBar = (navigation: Page, hidden = true) =>
  useEffect(() => {
    if (!hidden) return;
    const tabs = navigation.getParent();
    const draw = (isHidden: boolean) =>
      tabs?.setOptions({tabBarStyle: isHidden ? {display: 'none'} : config.tabBarStyle});
    const key = navigation.getState?.()?.key;
    const pages = hiding.get(key) ?? new Set();
    hiding.set(key, pages);
    const page = {};
    pages.add(page);
    draw(true);
    const end = () => {
      if (pages.delete(page)) draw(pages.size > 0);
    };
    // The bar comes with the page below, not when this one has faded away.
    const stop = navigation.addListener?.('beforeRemove', end);
    return () => {
      stop?.();
      end();
    };
  }, [navigation, hidden]);
