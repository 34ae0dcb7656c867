import type {NavigationProp, ParamListBase} from '@react-navigation/native';
import {useEffect} from 'react';
import {config} from '../configs/config';

/** Gives a page the whole window for as long as it is open; `hidden` false leaves the tab bar as it is. */
export const useHiddenTabBar = (navigation: Pick<NavigationProp<ParamListBase>, 'getParent'>, hidden = true) =>
  useEffect(() => {
    if (!hidden) return;
    const tabs = navigation.getParent();
    tabs?.setOptions({tabBarStyle: {display: 'none'}});
    return () => tabs?.setOptions({tabBarStyle: config.tabBarStyle});
  }, [navigation, hidden]);
