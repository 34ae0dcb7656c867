// The phone finds lamps of its network, and none serves it: what the user reads, and what the phone can do about it.

import {isSameNetwork} from '../common/networkKey';
import {t} from '../configs/t';
import {alerts} from '../platform/alerts';
import type {NoLink} from '../platform/meshStack/types';
import {uptime} from '../platform/uptime';
import {say} from '../utils/say';
import type {Context} from './context';
import type {createPhoneAddress} from './phoneAddress';

const READ_MS = 10_000;
/** So long the user has read the reason; one that is none would only take its place. */
const TOLD_MS = 300_000;

export function createNoLink({view, actions, isAway}: Context, address: ReturnType<typeof createPhoneAddress>) {
  let toldAt = -TOLD_MS;
  /** IV indexes that the user was asked about */
  const asked = new Set<string>();

  /** Lamps that a phone has not heard of for a year may have come so far that it follows only when the user agrees. */
  function ask(ivIndex: number): void {
    const {mesh} = view();
    const question = `${mesh?.sn} ${ivIndex}`;
    if (!mesh || isAway() || asked.has(question)) return;
    asked.add(question);
    toldAt = uptime();
    const follow = () => {
      if (!isSameNetwork(mesh, view().mesh)) return;
      actions.saveMisc({ivIndex});
      actions.justReplaceMeshSetting();
    };
    alerts.alert(t('Remind'), `${mesh.c_client_config.name}: ${t('PhoneWasAwayForTooLong')}`, [
      {text: t('Cancel')},
      {text: t('Confirm'), onPress: follow},
    ]);
  }

  function tell({isTaken, isFull, freeAddress}: NoLink): void {
    if (!isTaken && uptime() < toldAt + TOLD_MS) return;
    const hasReason = isTaken || isFull || freeAddress !== undefined;
    if (hasReason) toldAt = uptime();
    if (isTaken) say('DevicesTakeNoConnection', {ms: 5000});
    else if (isFull) say('DevicesIgnoreThisPhone', {ms: READ_MS});
    else say(hasReason ? 'PhoneNeedsNewAddressSoon' : 'ConnectFail', {ms: hasReason ? READ_MS : undefined});
  }

  return (failure: NoLink = {}): void => {
    const {freeAddress, ivIndex} = failure;
    // A claim counts on the phone's address, tries a new lamp until that listens, and has words of its own.
    if (view().device.meshConfiging) return;
    if (ivIndex !== undefined) ask(ivIndex);
    else if (freeAddress === undefined || !address.moveTo(freeAddress)) tell(failure);
  };
}
