import {useEffect, useRef, useState} from 'react';
import type {WifiScanEntry} from '../../../common/gatewayRecords';
import {say} from '../../../utils/say';
import {useNews} from '../gateway/gatewayState';
import {bySsid} from './scan';

const SCAN_MS = 12_000;

interface Uses {
  send(): Promise<unknown>;
  /** No network was found. */
  empty(): void;
  /** The gateway does not answer. */
  silent(): unknown;
}

/** The networks that the gateway hears. `heard`: as it has told last */
export function useWifiScan(heard: readonly WifiScanEntry[], {send, empty, silent}: Uses) {
  const [wifiList, setWifiList] = useState<WifiScanEntry[]>([]);
  const [isScanning, setScanning] = useState(false);
  const scanTimer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const delayTimer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const latest = useRef({silent});
  latest.current = {silent};

  const stop = () => {
    clearTimeout(scanTimer.current);
    setScanning(false);
  };
  const scan = () => {
    clearTimeout(scanTimer.current);
    setScanning(true);
    scanTimer.current = setTimeout(() => {
      setScanning(false);
      say('TimeoutMaybeYouNeedEditWiFiManually');
      latest.current.silent();
    }, SCAN_MS);
    void send();
  };
  useNews(heard, (found) => {
    stop();
    if (found.length) return setWifiList(bySsid(found));
    say('NoWiFiApFoundPleaseTryAgain', {isError: true, ms: 3000});
    empty();
  });
  useEffect(
    () => () => {
      clearTimeout(scanTimer.current);
      clearTimeout(delayTimer.current);
    },
    [],
  );
  return {
    wifiList,
    isScanning,
    scan,
    scanIn(ms: number): void {
      clearTimeout(delayTimer.current);
      delayTimer.current = setTimeout(scan, ms);
    },
    stop,
    clear: () => setWifiList([]),
  };
}
