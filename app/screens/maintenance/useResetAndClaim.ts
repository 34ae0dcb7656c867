// Resets devices over a direct link and, with `btMac`, claims one into the current mesh, for as long as a page or dialog is
// open.

import {useEffect, useRef, useState} from 'react';
import {useSelector, useStore} from 'react-redux';
import {useActions} from '../../cloud/actions';
import {t} from '../../configs/t';
import type {LinkState} from '../../mesh/deviceLink/linkState';
import {alerts} from '../../platform/alerts';
import type {ClaimRefusal} from '../../runtime/claims/refusals';
import {createResetAndClaim, type ResetAndClaimOptions} from '../../runtime/resets/resetAndClaim';
import type {RootState} from '../../store/rootReducer';
import {viewOf} from '../../store/view';
import {say} from '../../utils/say';

interface ClaimResult {
  needConfigGateway?: boolean;
  mac?: string;
}

export interface ResetTarget
  extends Pick<
    ResetAndClaimOptions,
    'mac' | 'btMac' | 'byHand' | 'autoGatewaySetServerDomain' | 'noEnableGattOfDevice'
  > {
  /** The work is done, and the page may go. */
  cbAfterClaimed?(result: ClaimResult): void;
  /** Why the device is not listed. Without it nothing is refused. */
  refused?(reason: ClaimRefusal): void;
}

interface Status {
  /** from 0 to 1 */
  progress: number;
  text: string;
  isRunning?: boolean;
}

const scanning: LinkState = {mode: 'scan', isScanning: false, refreshing: true, peripherals: [], connectedId: ''};

export function useResetAndClaim(target: ResetTarget) {
  const actions = useActions();
  const {getState} = useStore<RootState>();
  const isBluetoothOn = useSelector(({device}: RootState) => device.bluetoothEnabled);
  const [link, setLink] = useState(scanning);
  const [status, setStatus] = useState<Status>({progress: 0, text: ''});
  const work = useRef<ReturnType<typeof createResetAndClaim>>(undefined);
  const latest = useRef(target);
  latest.current = target;

  useEffect(() => {
    const {cbAfterClaimed: _, refused, ...options} = latest.current;
    const made = createResetAndClaim({
      ...options,
      view: () => viewOf(getState()),
      actions,
      serverAddress: () => getState().localPersistence.serverAddr,
      changed: setLink,
      told: (progress, text) => setStatus((before) => ({...before, progress, text: text ?? before.text})),
      refused: refused && ((reason) => latest.current.refused?.(reason)),
    });
    work.current = made;
    return made.close;
  }, [actions, getState]);

  return {
    isBluetoothOn,
    link,
    status,
    refresh: () => void work.current?.link.refreshPeripherals(),
    toggleSelected: (id: string) => work.current?.link.toggleSelected(id),
    async run(): Promise<void> {
      // It takes seconds, and the bar is empty until then.
      setStatus({progress: 0, text: t('Connecting'), isRunning: true});
      const outcome = await work.current?.run();
      const finish = (result: ClaimResult) => latest.current.cbAfterClaimed?.(result);
      if (!outcome || outcome.result === 'closed') return;
      if (outcome.result === 'busy') return say('WaitResetting');
      // A gateway stays marked as running until its page closes.
      if (outcome.result === 'gatewayClaimed') {
        const hint = t('GatewayAddedSuccessfullyPleaseRememberGoToConfigHttpConnectionOfTheGateway');
        return alerts.alert(t('Remind'), hint, [
          {text: t('Cancel'), onPress: () => finish({})},
          {text: t('Confirm'), onPress: () => finish({needConfigGateway: true, mac: target.btMac})},
        ]);
      }
      setStatus({progress: 0, text: outcome.result === 'failed' ? outcome.text : ''});
      if (outcome.result !== 'done') return;
      // What tells the progress closes now.
      if (target.btMac) say('ClaimSuccess');
      finish({});
    },
  };
}
