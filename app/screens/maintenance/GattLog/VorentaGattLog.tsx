/*
 * Shows the printed lines of one device in a dialog, with the state of the search as long as there
 * is something to wait for. `useDeviceLog` does the work and hands out the state for drawing and a
 * ref for commands. `Face` chooses between the scan picture, the lines, or both.
 */
import {useSelector} from 'react-redux';
import {t} from '../../../configs/t';
import {colors} from '../../../shell/theme';
import {Dialog, OpenBlueTooth} from '../../../shell/widgets';
import type {RootState} from '../../../store/rootReducer';
import {ScanFace} from '../ScanFace';
import {type DeviceLogState, targetOf} from './deviceLog';
import {LogLines} from './LogLines';
import {useDeviceLog} from './useDeviceLog';

interface VorentaGattLogProps {
  mac: string;
  noEnableGattOfDevice?: boolean;
  dismissModal(): void;
}

/**
 * "Scanning" stands until the target is among the found devices, then "Connecting", and once it is
 * connected the text waits for its first line.
 */
const Face = ({onRetry, ...state}: DeviceLogState & {onRetry(): void}) => {
  const target = targetOf(state);
  const text = target?.connected ? 'WaitingForDeviceToPrint' : 'Connecting';
  const face = (
    <ScanFace mode={state.mode} text={target ? text : 'Scanning'} hasNoConnection={state.hasFailed} onRetry={onRetry} />
  );
  // Lines that have arrived stay in sight when the connection goes; the scan picture then joins
  // them below.
  if (!state.gattLogs.length) return face;
  return (
    <>
      <LogLines lines={state.gattLogs} />
      {!target?.connected && face}
    </>
  );
};

/** Finds the device, connects and shows what it prints, without being asked. */
export const VorentaGattLog = ({dismissModal, ...target}: VorentaGattLogProps) => {
  const isBluetoothOn = useSelector(({device}: RootState) => device.bluetoothEnabled);
  // `target` is what remains of the props: the `mac` and the optional flag.
  const {state, deviceLog} = useDeviceLog(target);
  // There is nothing to share before the first line, so the button is missing until then.
  const canShare = state.gattLogs.length > 0;
  const share = {label: t('Share'), busy: state.sharing, onPress: () => void deviceLog.current?.share()};
  return (
    <Dialog visible isList size="tall" title={t('Log')} onClose={dismissModal} button={canShare ? share : undefined}>
      {isBluetoothOn ? (
        <Face {...state} onRetry={() => deviceLog.current?.scan()} />
      ) : (
        <OpenBlueTooth color={colors.soft} />
      )}
    </Dialog>
  );
};
