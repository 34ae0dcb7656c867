/*
 * Lists the Bluetooth lamps near the phone in a dialog, the strongest signal first. The hook
 * follows the Bluetooth state and scans when it is on; what the scan reports is filtered, merged
 * into the list and drawn as rows. Closing the dialog ends both the listening and the scan.
 */
import {useEffect, useState} from 'react';
import {config} from '../../../configs/config';
import {t} from '../../../configs/t';
import {bleCentral} from '../../../platform/bleCentral';
import type {Peripheral} from '../../../platform/bleCentral/types';
import {Dialog, List, Row} from '../../../shell/widgets';
import {LOG} from '../../../utils/log';
import {say} from '../../../utils/say';

const SCAN_MS = 10_000;

/**
 * A missing name or a missing isConnectable rules a device out. Case does not matter: "Ble-Light
 * 7" passes.
 */
const isLamp = ({name, isConnectable}: Peripheral) => !!isConnectable && !!name?.toUpperCase().startsWith('BLE-LIGHT');

/** Each lamp once, the nearest first. */
const withLamp = (before: readonly Peripheral[], found: Peripheral): readonly Peripheral[] =>
  before.some(({id}) => id === found.id) ? before : [...before, found].sort((one, other) => other.rssi - one.rssi);

/** Looks for lamps around the phone for as long as it is open, ten seconds each time that Bluetooth comes on. */
function useLamps() {
  const [lamps, setLamps] = useState<readonly Peripheral[]>([]);
  const [isScanning, setScanning] = useState(false);
  useEffect(() => {
    let endScan: (() => void) | undefined;
    const stop = () => {
      endScan?.();
      setScanning(false);
    };
    const endState = bleCentral.onState((state) => {
      if (state !== 'on') return;
      setLamps([]);
      setScanning(true);
      // Ends the scan of an earlier "on" before its handle is overwritten and lost.
      endScan?.();
      endScan = bleCentral.scan({
        services: config.bluetoothScanServiceUuids,
        forMs: SCAN_MS,
        over: stop,
        // The effect runs once, so it must build on "before"; "lamps" would stay the empty list of
        // the first render. A lamp heard again keeps its first signal strength.
        found: (found) => isLamp(found) && setLamps((before) => withLamp(before, found)),
        failed(failure) {
          LOG.warn('Lamps cannot be looked for:', failure);
          setScanning(false);
        },
      });
    });
    // The listener goes first, so that no new scan can start after the stop.
    return () => {
      endState();
      stop();
    };
  }, []);
  return {lamps, isScanning};
}

/** The lamps around the phone, for the light that is chosen on the map. */
export const PairDialog = ({onClose}: {onClose(): void}) => {
  const {lamps, isScanning} = useLamps();
  return (
    <Dialog visible isList size="tall" title={t('PairBtAddr')} onClose={onClose}>
      <List
        rows
        items={lamps}
        keyOf={({id}) => id}
        draw={({name, rssi}) => (
          <Row label={`${rssi}db`} labelKind="second" value={name ?? ''} onPress={() => say('ComingSoon')} />
        )}
        loading={isScanning ? t('Scanning') : undefined}
        empty={{text: t('Scanned')}}
      />
    </Dialog>
  );
};
