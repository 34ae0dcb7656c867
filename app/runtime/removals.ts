// Devices that the user has removed leave one after the other, whatever he does meanwhile. What a restart has cut short goes
// on, and how it ended he reads once, wherever he is.

import {removeOne, tellEnd} from '../cloud/vorenta/removal';
import {goesByCloud} from '../cloud/vorenta/roadChoice';
import type {MeshModule} from '../common/meshModule';
import {isUnread} from '../common/meshQueries';
import {isValid} from '../common/nodeStatus';
import type {MeshNode} from '../common/records';
import {isNetworkHeld, whileLeaving} from '../mesh/holdRadio';
import {ordersOf} from '../mesh/orders';
import {isPrivate} from '../store/device/meshes';
import {networkDigest} from '../store/device/networkName';
import type {Fate, Removal} from '../store/device/removals';
import {someNames} from '../utils/texts';
import {sleepMs} from '../utils/timing';
import {underWay} from '../utils/underWay';
import {type Context, log} from './context';

/** Whoever holds the network does not tell when that ends. */
const AGAIN_MS = 1000;

export type Removals = ReturnType<typeof createRemovals>;

export function createRemovals({view, actions, timers, isAway, isResting}: Context) {
  let isRunning = false;
  /** The last one has waited for a link in vain: the next ones need not do so too. */
  let isCutOff = false;
  let isOver = false;

  const isOpen = ({network}: Removal): boolean => {
    const {mesh} = view();
    return !isOver && !!mesh && networkDigest(mesh) === network;
  };
  /** A digest takes its time, and there may be a thousand. */
  function waiting(): Removal[] {
    const {device, mesh} = view();
    const open = mesh && !isOver && networkDigest(mesh);
    return device.removals.filter(({network, fate}) => !fate && network === open);
  }
  const recordOf = ({m, a}: Removal): MeshNode | undefined =>
    [...view().nodesFetched, ...view().gateways].find((node) => node.m === m && node.a === a && isValid(node));

  /** Others have the radio, or the phone does not know the network yet. */
  function mustWait(node: MeshNode | undefined): boolean {
    const {device, mesh, isCloudCtrl} = view();
    if (isUnread(mesh) || isNetworkHeld(actions)) return true;
    if (!node) return false;
    // What is stored may be old: another phone may have claimed it anew since.
    if (goesByCloud({isCloudCtrl}, node)) return !device.gotDataFromServer;
    const {meshModuleServiceConnected, bluetoothEnabled, meshConfiging} = device;
    return !meshModuleServiceConnected || !bluetoothEnabled || meshConfiging || isResting();
  }

  /** Whoever links the phone to the others leaves last, and before him those that take long, as they do not answer. */
  function next(): Removal | undefined {
    const {connectMeshAddress, meshOnline} = view().device;
    const left = waiting();
    const others = left.filter(({a}) => a !== connectMeshAddress);
    const silent = new Set(meshOnline.flatMap(({macAddress, isOnline}) => (isOnline ? [] : [macAddress])));
    const removal = others.find(({m}) => !silent.has(m)) ?? others[0] ?? left[0];
    return removal && !mustWait(recordOf(removal)) ? removal : undefined;
  }

  async function remove(node: MeshNode, isClosed: () => boolean): Promise<Fate> {
    const {device, mesh, nodesFetched, isCloudLogin, isCloudCtrl} = view();
    const meshModule = device.meshModule as MeshModule;
    const isByCloud = goesByCloud({isCloudCtrl}, node);
    const connected = device.connected || (!isByCloud && !isCutOff && (await ordersOf(meshModule).untilLinked()));
    isCutOff = !isByCloud && !connected;
    const request = {
      actions,
      meshModule,
      connected,
      isCloudLogin,
      isCloudCtrl,
      nodesFetched,
      meshOnline: device.meshOnline,
      meshCloudId: mesh?.cloudId,
      deviceClientConfig: mesh?.c_client_config,
      isAlwaysResolve: true,
      // Under a login such a network is not offered.
      mayTellLater: !!mesh && isPrivate(mesh),
      isOver: isClosed,
    };
    return removeOne(request, node);
  }

  async function removeAll(): Promise<void> {
    isCutOff = false;
    for (let removal = next(); removal; removal = next()) {
      const current = removal;
      const node = recordOf(current);
      // The user may want to keep it after all, or the server tells meanwhile that it has been claimed anew.
      const isClosed = () =>
        !isOpen(current) || !view().device.removals.includes(current) || (!!node && !recordOf(current));
      // Without a record it has left before the app could note that.
      const fate = node
        ? await whileLeaving({actions}, () => remove(node, isClosed)).catch((failure): Fate => {
            log.error(`@${current.a} was not removed:`, failure);
            return {isGone: false};
          })
        : {isGone: true};
      // It goes on when its network is open again.
      if (!fate.isGone && isClosed()) return;
      const others = view().device.removals.filter((each) => each !== current);
      actions.saveRemovals([...others, {...current, fate}]);
      // Whoever waits for the radio takes it now.
      await sleepMs(0);
    }
  }

  function tell(): void {
    const {removals} = view().device;
    const ended = removals.filter(({fate}) => fate);
    if (!ended.length || isAway()) return;
    const problems = new Map<string, Removal[]>();
    for (const removal of ended) {
      const {problem} = removal.fate ?? {};
      if (problem) problems.set(problem, [...(problems.get(problem) ?? []), removal]);
    }
    const texts = [...problems].map(([problem, those]) =>
      ended.length > 1 ? `${someNames(those)}: ${problem}` : problem,
    );
    const end = {
      asked: ended.length,
      removed: ended.filter(({fate}) => fate?.isGone).length,
      stays: ended.some(({fate}) => fate?.needsHand),
      about: ended.length > 1 ? undefined : ended[0].n,
    };
    tellEnd(end, texts.join('\n'));
    actions.saveRemovals(removals.filter(({fate}) => !fate));
  }

  /** To be called when anything has changed that it may wait for. */
  function follow(): void {
    if (isRunning || isOver || !view().device.removals.length) return;
    if (!next()) {
      tell();
      if (waiting().length) timers.set('removals', AGAIN_MS, follow);
      return;
    }
    isRunning = true;
    void underWay.until(removeAll()).finally(() => {
      isRunning = false;
      follow();
    });
  }

  return {
    follow,
    end(): void {
      isOver = true;
    },
  };
}
