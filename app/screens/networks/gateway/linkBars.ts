import type {NetAccess, WifiCfg} from '../../../common/gatewayRecords';

export type LinkBar = 'moving' | 'failed' | 'full' | 'empty';

/** How far the gateway came: to its router or the mobile network, and from there to the server. */
export function linkBars({StatusDesc}: WifiCfg, {Local, Server}: NetAccess, isLost = false): [LinkBar, LinkBar] {
  const barOf = (reached?: string): LinkBar => {
    if ((StatusDesc && StatusDesc !== 'OK') || reached === 'FAIL') return 'failed';
    if (reached === 'OK') return 'full';
    return reached || isLost ? 'empty' : 'moving';
  };
  return [barOf(Local), barOf(Server)];
}
