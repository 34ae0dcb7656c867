/*
 * Describes the fields a driver profile in a request may hold, with the serial settings checked
 * against the app's own lists.
 */
import {baudrate, databits, parity, stopbits} from '../../app/common/driverTypes';
import {anyText, type Field, flag, oneOf, optional, record, whole} from './fields';

/**
 * Compares strictly, so the text "9600" does not pass for the number; a value outside the list
 * reads as undefined.
 */
const numberOf = (values: readonly number[]): Field<number> => ({
  read: (value) => values.find((each) => each === value),
});

export const profileField = record({
  driverType: optional(anyText),
  channel: optional(whole(1, 5)),
  /** percent, -1 for the level before */
  powerUpLevel: optional(whole(-1, 100)),
  autoDetect: optional(flag),
  rs485Cfg: optional(
    record({
      baudRate: numberOf(baudrate),
      dataBits: numberOf(databits),
      parity: oneOf(...parity),
      stopBits: numberOf(stopbits),
    }),
  ),
  modbusAddress: optional(whole(0, 255)),
});
