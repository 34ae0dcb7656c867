// Compares what a finished device says of itself with what the server has on record.

import {VorentaController} from '../../../cloud/vorenta';
import {DeviceLink} from '../../../mesh/deviceLink/link';
import type {LinkState} from '../../../mesh/deviceLink/linkState';
import type {LinkMessage} from '../../../mesh/deviceLink/messages';
import {linkUses} from '../../../mesh/deviceLink/uses';
import {type RadioHold, takeRadio} from '../../../mesh/holdRadio';
import {failureText, serverFailure} from '../../../store/serverFailure';
import {LOG} from '../../../utils/log';
import {say} from '../../../utils/say';

const log = LOG.extend('FACTORY');

const SERVER_MS = 9000;

export interface TestResult {
  infoUnicastAddress: unknown;
  infoGroupAddress: string;
  infoNetworkId?: number;
  infoNetworkName?: string;
  /** The device and the server agree. */
  infoCompareOk: boolean;
  /** what has failed, as the server keeps it */
  testDetail?: string;
}

export interface FactoryTestState extends LinkState {
  /** serial that the results belong to */
  sn: string;
  /** by the id of the device */
  results: Readonly<Record<string, TestResult>>;
  isTesting: boolean;
}

/** What the device itself is to blame for, by the server's name for it. */
const details: Record<string, string> = {
  DeviceNotFound: 'mac address not found',
  DeviceNotInNetwork: 'mac address not in network',
};

const asWhole = (value: unknown) => Math.trunc(Number(value)) || 0;

interface OnRecord {
  device?: {unicastAddress?: unknown};
  groupAddress?: readonly unknown[];
}

/** Of several groups the first one counts. */
export function agrees({UnicastAddress, GroupAddress}: Partial<LinkMessage>, {device, groupAddress = []}: OnRecord) {
  if (UnicastAddress === undefined || !Array.isArray(GroupAddress)) return false;
  return (
    asWhole(UnicastAddress) === asWhole(device?.unicastAddress) &&
    GroupAddress.length === groupAddress.length &&
    asWhole(GroupAddress[0]) === asWhole(groupAddress[0])
  );
}

interface FactoryTestOptions {
  /** of the device that was scanned last */
  mac: string;
  actions: RadioHold['actions'];
  changed(state: FactoryTestState): void;
}

/** For one device after the other. */
export function createFactoryTest({mac, actions, changed}: FactoryTestOptions) {
  const sn = mac.replaceAll(':', '');
  let results: FactoryTestState['results'] = {};
  let isTesting = false;

  const link = new DeviceLink({
    use: linkUses.factoryTest,
    mac,
    changed: () => tell(),
    heard(message, id) {
      if (message.MsgType === 'MeshAddrGetAck') void judge(id, message);
    },
  });
  const tell = () => {
    if (!link.isClosed) changed({...link.state, sn, results, isTesting});
  };

  /** Gives whether the server has it. */
  const upload = (result: 'pass' | 'fail', error: string): Promise<boolean> =>
    VorentaController.fetchPostUploadTestResult({sn, result, testDetail: {error}}).then(
      () => true,
      (failure) => {
        log.warn('The result was not uploaded:', failure);
        say('UploadFailed', {isError: true});
        return false;
      },
    );

  async function judge(id: string, answer: LinkMessage): Promise<void> {
    const reported = {
      infoUnicastAddress: answer.UnicastAddress,
      infoGroupAddress: JSON.stringify(answer.GroupAddress ?? []),
    };
    let result: TestResult;
    try {
      const record = await VorentaController.fetchInfoOfDevice({sn, msTimeout: SERVER_MS});
      const infoCompareOk = agrees(answer, record);
      result = {
        ...reported,
        infoNetworkId: record.network?.id,
        infoNetworkName: record.network?.name,
        infoCompareOk,
        testDetail: infoCompareOk ? undefined : 'light state mismatch',
      };
    } catch (failure) {
      const {errorCode = ''} = serverFailure(failure);
      const texts = {
        timeout: 'InquireDeviceOnServerTimeout',
        other: 'CanNotInquireDeviceFromServer',
      };
      say(failureText(failure, texts), {ms: 3000, isError: true});
      result = {...reported, infoCompareOk: false, testDetail: details[errorCode]};
    }
    results = {...results, [id]: result};
    tell();
    if (result.testDetail) await upload('fail', result.testDetail);
  }

  // The phone may stay in its mesh, but neither searches nor wakes it meanwhile.
  const radio = takeRadio({actions});
  link.start();

  return {
    scan: () => void link.refreshPeripherals(),
    toggleSelected: (id: string) => link.toggleSelected(id),
    /** Tests what is ticked. The connection to a single device stays for the next test. */
    async run(): Promise<void> {
      const selected = link.state.peripherals.filter(({isSelected}) => isSelected);
      if (!selected.length) return say('selectADevice', {ms: 1000});
      if (isTesting) return say('Busying');
      isTesting = true;
      link.stopScan();
      for (const {id, name} of selected) {
        results = Object.fromEntries(Object.entries(results).filter(([tested]) => tested !== id));
        tell();
        try {
          await link.whileOpen(link.connect(id));
          await judge(id, await link.whileOpen(link.conversation.ask(id, 'MeshAddrGet', {})));
        } catch (failure) {
          if (link.isClosed) return;
          log.warn(`${id} was not tested:`, failure);
          say('TimeoutPleaseTryAgain', {isError: true, about: name});
        }
        if (selected.length > 1) await link.release(id);
      }
      isTesting = false;
      tell();
    },
    async confirmPass(): Promise<void> {
      if (await upload('pass', '')) say('Uploaded');
    },
    close(): void {
      link.close();
      radio.giveBack();
    },
  };
}
