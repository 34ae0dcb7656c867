import {DrawerActions} from '@react-navigation/native';
import {t} from '../../configs/t';
import type {NavSlot} from '../widgets';

/** A page's way to the navigators around it. */
export interface InNavigator {
  getState?(): {type?: string; index: number} | undefined;
  getParent?(): InNavigator | undefined;
  dispatch(action: object): void;
  goBack(): void;
}

/** The navigator that has a drawer, where the page is in one. */
export function drawerAround(navigation: InNavigator): InNavigator | undefined {
  for (let each: InNavigator | undefined = navigation; each; each = each.getParent?.()) {
    if (each.getState?.()?.type === 'drawer') return each;
  }
  return undefined;
}

/** For the first page of a drawer item: opens the drawer. Where there is none, it leads back to whoever has opened the page. */
export function drawerButton(navigation: InNavigator): NavSlot | undefined {
  const drawer = drawerAround(navigation);
  if (drawer) {
    return {image: 'menu', label: t('More'), onPress: () => drawer.dispatch(DrawerActions.toggleDrawer())};
  }
  return navigation.getState?.()?.index ? {onPress: navigation.goBack} : undefined;
}
