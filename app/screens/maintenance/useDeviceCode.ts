import {useState} from 'react';
import {askForCamera} from '../../shell/CodeReader';
import {macOfSerialOrCode} from '../../utils/bluetoothNames';
import {say} from '../../utils/say';

/** A camera that opens in place, for the code on a device. It closes when it has read one. */
export function useDeviceCode(onMac: (mac: string) => void) {
  const [isOpen, setOpen] = useState(false);
  return {
    isOpen,
    toggle: async () => setOpen(!isOpen && (await askForCamera())),
    takeCode(code: string): boolean {
      const mac = macOfSerialOrCode(code);
      if (!mac) {
        say('InvalidQRCode');
        return false;
      }
      setOpen(false);
      onMac(mac);
      return true;
    },
  };
}
