// The pages of the app by their routes. Most come in one of two scripts, whose files list them.

import {accountRoutes, deviceRoutes, type RouteName} from '../shell/routeNames';
import type {ScreenModule, ScreenSource} from '../shell/routeTable';
import * as VorentaLogin from './accounts/VorentaLogin';
import * as Vorenta from './home/Vorenta';

type Load = () => Promise<ScreenModule>;

const each = <N extends RouteName>(names: readonly N[], loadOf: (name: N) => Load) =>
  Object.fromEntries(names.map((name) => [name, loadOf(name)])) as Record<N, Load>;

/** Pages that handle firmware, tags or files need ciphers, which a browser loads with the controllers. */
const withCiphers = (load: Load) => async () => {
  const [screen] = await Promise.all([load(), import('../shell/root/controllers')]);
  return screen;
};

const accountScreens = each(accountRoutes, (name) => async () => (await import('./accountScreens'))[name]);
const deviceScreens = each(deviceRoutes, (name) => withCiphers(async () => (await import('./deviceScreens'))[name]));

/** A module that is imported above comes with the first load; keep that to the pages that the app starts with. */
export const screens: Record<RouteName, ScreenSource> = {
  VorentaLogin,
  Vorenta,
  VorentaArea: () => import('./home/VorentaArea'),
  ...accountScreens,
  Login: withCiphers(accountScreens.Login),
  VorentaManage: withCiphers(accountScreens.VorentaManage),
  ...deviceScreens,
};
