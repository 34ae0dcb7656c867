// What lamps say of themselves, on its way to the store.

import {channelLevels} from '../cloud/vorenta/levels';
import type {MeshModule} from '../common/meshModule';
import {checkNodeIsLight} from '../common/nodeKinds';
import {isKnownOn} from '../common/onlineQueries';
import type {MeshNode} from '../common/records';
import {config} from '../configs/config';
import {ordersOf} from '../mesh/orders';
import {canAsk} from '../mesh/orders/canAsk';
import {isLightString} from '../mesh/sigMesh/lightStringNodes';
import type {StackEvents} from '../platform/meshStack/types';
import type {Connection} from './connection';
import type {Context} from './context';
import type {Report} from './reports';

export type States = ReturnType<typeof createStates>;

export function createStates({view, actions}: Context) {
  /** what each channel has of the level, percent */
  function sharesOf(address: number): readonly number[] {
    const {c, cl} = view().byAddress.get(address) ?? {};
    return c === 1 || !cl?.length ? [100] : cl;
  }

  /** The level that stands in the record of a lamp, which tells how brightly its strongest channel shines. */
  function levelOf(address: number, shining: number | undefined): number | undefined {
    const shares = sharesOf(address);
    const share = Math.max(...shares);
    if (!shining || !share) return undefined;
    // A lamp knows whole percents alone: several levels look the same to it, and the one that was chosen stands.
    const level = view().byAddress.get(address)?.l ?? 0;
    const told = channelLevels({level, ratios: shares, channels: shares.length});
    return Math.max(...told) === shining ? level : Math.min(100, Math.round((shining * 100) / share));
  }

  /** While an order is under way, or an old answer may come, what a lamp says is not news yet. */
  function newsIn(driver: MeshModule, report: Report): Report[] {
    const {meshAddress, isOn, level, ...rest} = report;
    // Nobody has heard who is offline: it has not said that it is off.
    if (report.isOnline === false || (isOn === undefined && level === undefined)) return [report];
    const news = ordersOf(driver).hear(meshAddress, {isOn, level: level === undefined ? undefined : Number(level)});
    const known = {isOn: news.isOn, level: levelOf(meshAddress, news.level)};
    const isNews = known.isOn !== undefined || known.level !== undefined;
    return isNews ? [{...rest, ...known, meshAddress, isSilent: false}] : [];
  }

  /** Shows at once what somebody else has told lamps in hearing. Those that this phone tells something as well have yet to answer. */
  function follow(driver: MeshModule, told: readonly MeshNode[], levels: readonly number[]): void {
    const {device, isCloudCtrl} = view();
    const online = new Set(device.meshOnline.flatMap(({macAddress, isOnline}) => (isOnline ? macAddress : [])));
    const state = {isOn: levels.some(Boolean), ...(levels.some(Boolean) && {level: Math.max(...levels)})};
    const following = told.filter(
      ({a, m, c}) => c === levels.length && online.has(m) && ordersOf(driver).follow(a, state),
    );
    const news = following.map(({a, m}) => ({macAddress: m, isOn: state.isOn, level: levelOf(a, state.level)}));
    if (news.length && !isCloudCtrl) actions.addMeshNodesOnline(news);
  }

  return {
    /** Hands it to the store as far as it counts by now; `isServers`: there the word of the server does. */
    report(reports: readonly Report[], isServers = false): void {
      const {meshModule: driver} = view().device;
      const isAsked = driver && canAsk(driver);
      if (driver?.hasOnlineStatusNotify && reports.some(({isOnline}) => isOnline)) ordersOf(driver).hearAnybody();
      const news = isAsked ? reports.flatMap((report) => newsIn(driver, report)) : [...reports];
      if (news.length && !isServers) actions.addMeshNodesOnline(news);
    },

    switchedByOthers({addresses, isDimming}: StackEvents['switchedByOthers']): void {
      const {device, byAddress} = view();
      const {meshModule: driver} = device;
      if (!driver) return;
      const isString = (address: number) => isLightString(driver, byAddress.get(address)?.t);
      ordersOf(driver).overruled(addresses.filter(isString), isDimming);
    },

    /** Where the command does not say what becomes of the lamps, they are asked. */
    toldByOthers({address, levels, press}: StackEvents['lampsToldByOthers']): void {
      const {device, nodesFetched} = view();
      const {meshModule: driver} = device;
      if (!driver) return;
      const isMeant = ({a, g}: MeshNode) => [a, driver.defaultAllGroupAddress, ...(g ?? [])].includes(address);
      const overruled = nodesFetched.filter(isMeant);
      if (levels) follow(driver, overruled, levels);
      // Of lamps whose channels are not known it does not.
      if (levels && !overruled.some(({a, c}) => !c || ordersOf(driver).isOrdered(a))) return;
      ordersOf(driver).toldByOthers(
        address,
        overruled.map(({a}) => a),
        press,
      );
    },

    /** What a lamp tells others is news here too. */
    overheard({meshAddress, onOff, level}: StackEvents['lampOverheard']): void {
      const {device, byAddress, isCloudCtrl} = view();
      const {meshModule: driver, meshOnline} = device;
      const node = byAddress.get(meshAddress);
      if (!driver || !node) return;
      const isOn = onOff === 0 || onOff === 1 ? onOff === 1 : undefined;
      if (isLightString(driver, node.t)) {
        // It may answer late, and is asked.
        const known = meshOnline.find(({macAddress}) => macAddress === node.m);
        if (isOn !== undefined && isOn !== known?.isOn) ordersOf(driver).toldByOthers(meshAddress);
        return;
      }
      const news = ordersOf(driver).overhear(meshAddress, {isOn, level});
      if (news.isOn === undefined || isCloudCtrl) return;
      const known = {isOn: news.isOn, level: levelOf(meshAddress, news.level)};
      actions.addMeshNodesOnline([{macAddress: node.m, isOnline: true, isSilent: false, ...known}]);
    },

    askedBeside({address}: StackEvents['lampAsked']): void {
      const {meshModule} = view().device;
      if (meshModule) ordersOf(meshModule).askedBeside(address);
    },

    /** The answers come as reports. */
    askAll(): void {
      const {meshModule} = view().device;
      if (meshModule) ordersOf(meshModule).askAll();
    },

    /** The next start shows lamps as they are now, until they tell. Phones without a server share their records. */
    note(): void {
      const {device, nodesFetched} = view();
      const told = new Map(device.meshOnline.map(({macAddress, isOn}) => [macAddress, isOn]));
      const changed = nodesFetched.flatMap(({m, wasOn}) => {
        const isOn = told.get(m);
        return isOn === undefined || isOn === wasOn ? [] : {m, wasOn: isOn};
      });
      if (!config.ipfsBackend && changed.length) actions.saveMeshNodes(changed);
    },

    serve: (driver: MeshModule, {canConnect, renew}: Pick<Connection, 'canConnect' | 'renew'>): void =>
      ordersOf(driver).serve({
        link: {
          mayCome: canConnect,
          renew,
          next() {
            const {device, byAddress} = view();
            const node = byAddress.get(device.connectMeshAddress ?? 0);
            return node && (checkNodeIsLight({node}) || isLightString(driver, node.t)) ? node.a : undefined;
          },
        },
        // Of the others the server tells. Those aside are asked too: their answer brings them back.
        lights: () => {
          const {isCloudCtrl, nodesFetched, mesh} = view();
          const isAsked = (node: MeshNode) => checkNodeIsLight({node}) && !(isCloudCtrl && node.id);
          const aside = (mesh?.aside ?? []).filter(({k}) => k);
          return [...nodesFetched, ...aside].flatMap((node) => (isAsked(node) ? node.a : []));
        },
        tellsLevel(address) {
          const {t, tellsLevel} = view().byAddress.get(address) ?? {};
          return isLightString(driver, t) ? false : tellsLevel;
        },
        isMixed: (address) => sharesOf(address).some((share, _, [first]) => share !== first),
        learned(address, tellsLevel) {
          const m = view().byAddress.get(address)?.m;
          if (m) actions.saveMeshNodes([{m, tellsLevel}]);
        },
        // It may still shine: whoever cannot hear it knows only how it was.
        missed: (addresses) =>
          actions.addMeshNodesOnline(
            addresses.flatMap((address) => {
              const {byAddress, device} = view();
              const node = byAddress.get(address);
              if (!node) return [];
              const entry = device.meshOnline.find(({macAddress}) => macAddress === node.m);
              return {macAddress: node.m, isOnline: false, isOn: !!isKnownOn(node, entry), isSilent: true};
            }),
          ),
      }),
  };
}
