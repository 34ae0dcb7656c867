// Several pages work over the same link and differ in these points.

export interface LinkUse {
  /** how long a scan lasts, ms */
  scanMs: number;
  /** how names begin that are not listed, in upper case */
  hidden?: readonly string[];
  /** further ones, as long as no certain device is looked for */
  hiddenWithoutTarget?: readonly string[];
  /** The device that is looked for ends the scan and is ticked; else the user ticks what is to be worked on. */
  takesTarget?: boolean;
  /** looks for gateways only, which may not call themselves connectable yet */
  findsGateways?: boolean;
  /** Rows stay where they are; else the strongest comes first. */
  keepsOrder?: boolean;
  /** before the packet size is agreed on, ms */
  pauseMs?: number;
}

const BRIDGE = 'BLE-BRIDGE';
const LIGHT = 'BLE-LIGHT';

export const linkUses = {
  /** resets a device and claims it */
  reset: {scanMs: 7000, hidden: [BRIDGE], takesTarget: true},
  gatewayReset: {scanMs: 7000},
  firmware: {scanMs: 10_000, hidden: [BRIDGE], hiddenWithoutTarget: [LIGHT], takesTarget: true},
  scannedFirmware: {scanMs: 10_000, hiddenWithoutTarget: [LIGHT], takesTarget: true},
  log: {scanMs: 7000, takesTarget: true},
  logPage: {scanMs: 7000},
  factoryTest: {scanMs: 10_000},
  gatewaySettings: {scanMs: 10_000, takesTarget: true, findsGateways: true, pauseMs: 1200},
  gatewayList: {scanMs: 10_000, findsGateways: true, keepsOrder: true, pauseMs: 1200},
} satisfies Record<string, LinkUse>;
