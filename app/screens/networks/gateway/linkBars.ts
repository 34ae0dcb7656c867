import type {NetAccess, Uplink, WifiCfg} from '../../../common/gatewayRecords';

export type LinkBar = 'moving' | 'failed' | 'full' | 'empty';

/** How far the gateway came: to its router or the mobile network, and from there to the server. */
export function linkBars(
  iface: Uplink,
  {StatusDesc}: WifiCfg,
  {Local, Server}: NetAccess,
  isLost = false,
): [LinkBar, LinkBar] {
  const joined = iface === 'WIFI' ? StatusDesc : undefined;
  const barOf = (reached?: string): LinkBar => {
    if ((joined && joined !== 'OK') || reached === 'FAIL') return 'failed';
    if (reached === 'OK') return 'full';
    return joined || reached || isLost ? 'empty' : 'moving';
  };
  return [barOf(Local), barOf(Server)];
}
