import {type Device, levelOf} from './device';
import type {Work} from './maintenance';

const EVERY_MS = 20;
const SECOND_MS = 1000;

const outputs = new WeakMap<Device, ReturnType<typeof setInterval>>();

/** Without a connection nobody hears the device, which goes on printing until it is told to stop. */
export function endDebugOutput(device: Device) {
  clearInterval(outputs.get(device));
  outputs.delete(device);
}

/** `say` sends one message over the connection that has asked for the output. */
export const debugWork = (
  say: (connection: Parameters<NonNullable<Work['act']>>[3], fields: object) => void,
): Work => ({
  answer: () => ({}),
  act(device, {Enable}, _, connection) {
    endDebugOutput(device);
    device.isPrinting = Enable === true;
    if (!device.isPrinting) return;
    device.printed = 0;
    let owed = 0;
    const report = (Data: string) => say(connection, {MsgType: 'DebugReport', Data});
    const print = () => {
      owed += ((device.printRate ?? 1) * EVERY_MS) / SECOND_MS;
      for (; owed >= 1; owed--) {
        device.printed = (device.printed ?? 0) + 1;
        report(`[${device.printed}] level ${levelOf(device)} %\n`);
        for (const byte of device.printedKey?.match(/../g) ?? []) report(byte);
        if (device.printedKey) report('\n');
      }
    };
    outputs.set(device, setInterval(print, EVERY_MS));
  },
});
