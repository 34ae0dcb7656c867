// What a node does when another one has published a command. Whoever knows the topic can publish there, so a command that
// names its sender counts only from a node of the mesh or the account. Controllers that only switch lamps may name none.

import {gatewayWith, type PeerGateway, shortPeer} from '../../common/busNodes';
import {config} from '../../configs/config';
import {t} from '../../configs/t';
import type {TextKey} from '../../i18n';
import {packageReader} from '../../platform/packageReader';
import {toasts} from '../../platform/toasts';
import {asRecord, asRecords, asText} from '../../store/device/input';
import {checkUpgradePackage, disableAppWatchdogdThenUpgrade} from '../../utils/panelComputer';
import {isFriend, log, type PeersContext} from './context';
import {sendToOwnBus} from './HalvaneController';
import {ANY, messageFrom, type PeerCommand, type PeerStateReport, publishMessage} from './messages';
import {createRepeats} from './repeats';

const OTA_MS = 5000;

const otaTexts: Record<NonNullable<PeerStateReport['ota']>, TextKey> = {
  start: 'ReceivedOtaRequestWillUpgradeIn2m',
  notUploaded: 'UpgradeFileNotUploadedYet',
  notSupport: 'TargetNotSupportOta',
};

type Command = Partial<PeerCommand>;

const forLamps: unknown[] = ['dali', 'dalis'];

const isFrame = (bytes: unknown): bytes is number[] =>
  Array.isArray(bytes) &&
  (bytes.length === 2 || bytes.length === 3) &&
  bytes.every((byte) => Number.isInteger(byte) && byte >= 0 && byte <= 0xff);

/** The panel computer has nobody to read it. */
const show = (src: string | undefined, text: string, duration?: number) => {
  if (!config.isIotDevice) toasts.banner({text: `${src}: ${text}`, position: 'top', duration});
};

/** `lastOwn`: the configuration that this node has written last. */
export function createReceiver(context: PeersContext, lastOwn: () => string | undefined) {
  const {view, actions} = context;
  const repeats = createRepeats(context);
  let isUpgrading = false;
  /** by node, the own configuration after which it was last shown that it has synced */
  const synced = new Map<string | undefined, string | undefined>();

  /** Whoever has changed something reads once that a node has it. What others change comes by itself, again and again. */
  function showSynced(src: string | undefined): void {
    if (synced.has(src) && synced.get(src) === lastOwn()) return;
    synced.set(src, lastOwn());
    show(src, t('CfgSynced'));
  }

  function answer({src}: Command, opc: string, opd: unknown): void {
    const {textile, topic} = view();
    if (!topic || !src) return;
    publishMessage(topic, messageFrom(textile.ipfsPeer, opc, src, opd)).catch((failure) =>
      log.warn(`${opc} was not published:`, failure),
    );
  }

  function toBus(own: PeerGateway, port: unknown, {dst, opc}: Command, frame: unknown): void {
    const {driver} = view();
    if (!driver || !isFrame(frame)) throw new Error('This is no frame for a bus.');
    const bus = own.buses.find((each) => each.port === port);
    sendToOwnBus(driver, {bus, opcode: opc, meshAddress: dst, valueArray: frame});
  }

  /** Only another gateway of the mesh may order it, and only a package of this app is installed. */
  async function upgrade(cmd: Command, own: PeerGateway): Promise<void> {
    const report = (ota: PeerStateReport['ota']) => answer(cmd, 'state', {ota});
    if (!cmd.src || cmd.src === shortPeer(own.peer) || !gatewayWith(view().gateways, cmd.src)) return;
    if (!config.isIotDevice) return report('notSupport');
    // Older gateways do not tell when they said it.
    if (isUpgrading || (cmd.tim && repeats.isObeyed(cmd))) return;
    if (cmd.tim) repeats.note(cmd);
    isUpgrading = true;
    try {
      if (!(await checkUpgradePackage())) return report('notUploaded');
      report('start');
      await disableAppWatchdogdThenUpgrade({shPath: config.appWatchdogdPath});
    } finally {
      // The app has lived on, so nothing was installed.
      isUpgrading = false;
    }
  }

  const readers: Record<string, ((cmd: Command, own: PeerGateway) => unknown) | undefined> = {
    dali(cmd, own) {
      toBus(own, cmd.bus, cmd, cmd.opd);
      answer(cmd, 'ack', {cmd});
    },
    dalis(cmd, own) {
      for (const {bus, val} of asRecords<{bus: number; val: unknown}>(cmd.opd)) {
        toBus(own, bus, {...cmd, opc: 'dali'}, val);
      }
      answer(cmd, 'ack', {cmd});
    },
    getAppVer: (cmd) => answer(cmd, 'resAppVer', {ver: config.package.version}),
    resAppVer: ({src = '', opd}) =>
      actions.addIpfsNodesAppOta({shortPeer: src, version: asText(asRecord<{ver: string}>(opd).ver)}),
    getProp: async (cmd) => answer(cmd, 'resProp', {...config.package, ...(await packageReader.own())}),
    resProp: ({opd}) => log.debug('resProp', JSON.stringify(opd)),
    upgradeApp: upgrade,
    state({src, opd}) {
      const {file, ota} = asRecord<PeerStateReport>(opd);
      if (file === 'updated') showSynced(src);
      if (ota && Object.hasOwn(otaTexts, ota)) show(src, t(otaTexts[ota]), ota === 'start' ? OTA_MS : undefined);
    },
    ack({src, opd}) {
      const {cmd} = asRecord<{cmd: Command}>(opd);
      if (!cmd) show(src, JSON.stringify(opd));
      else if (cmd.opc === 'dali' || cmd.opc === 'dalis') show(src, 'OK');
    },
  };

  /** Gives nothing for what is not meant for this node, or comes from a stranger. */
  async function read(text: string): Promise<{cmd: Command; own: PeerGateway; name: unknown} | undefined> {
    const {p, cmd: given} = asRecord<{p: string; cmd: unknown}>(JSON.parse(text));
    const cmd = asRecord<PeerCommand>(given);
    const {own, driver} = view();
    if (p !== 'tc' || !own || !driver) return undefined;
    const short = shortPeer(own.peer);
    const {src, gtw, opc: name = 'dali'} = cmd;
    if (gtw !== short && (gtw !== ANY || !src || src === short)) return undefined;
    const mayAsk = src ? await isFriend(context, (peer) => shortPeer(peer) === src) : forLamps.includes(name);
    return mayAsk ? {cmd, own, name} : undefined;
  }

  return async function processMessage(text: string): Promise<void> {
    try {
      const {cmd, own, name} = (await read(text)) ?? {};
      if (cmd && own && typeof name === 'string' && Object.hasOwn(readers, name)) await readers[name]?.(cmd, own);
    } catch (failure) {
      log.debug('A message was dropped:', failure);
    }
  };
}
