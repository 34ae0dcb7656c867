import {driverConstants} from '../driverConstants';

const LED_GREEN_MAX = 255;

/** codes of the orders in which bulbs take their colours */
const order = (...texts: string[]) =>
  Object.fromEntries(texts.flatMap((text, index) => [text, text.toUpperCase()].map((key) => [key, index + 1])));

export const sigConstants = {
  ...driverConstants,
  MESH_ADDRESS_MIN: 1,
  MESH_ADDRESS_MAX: 255,
  GROUP_ADDRESS_MIN: 0xc000,
  GROUP_ADDRESS_MAX: 0xc0ff,
  BRIGHTNESS_MIN: 42,
  NODE_STATUS_OFFLINE: -1,
  DELAY_MS_AFTER_UPDATE_MESH_COMPLETED: 500,
  whiteBalance: {r: 1, g: 0.85, b: 0.4},

  /** stands for the opcode of an answer that is not expected */
  OPCODE_INVALID: -1,
  /** a try of a command that awaits its answer */
  DELAY_MS_CMD_RSP_TIMEOUT: 1280,
  /** bytes */
  MESH_CMD_ACCESS_LEN_MAX: 380,
  LED_GREEN_MAX,
  // What follows the parameters of a light-string message: nothing, the nodes that are meant, or a duration.
  PAR_VER_init: 1,
  PAR_VER_useAddressesInsteadOfGroup: 2,
  PAR_VER_useDurationInsteadOfAddresses: 3,

  // Fields of the Scheduler Register; months and week days are bit masks.
  ALARM_YEAR_ANY: 100,
  ALARM_MONTH_ALL: 0xfff,
  ALARM_DAY_ANY: 0,
  ALARM_HOUR_ANY: 24,
  ALARM_HOUR_RANDOM: 25,
  ALARM_MINUTE_ANY: 60,
  ALARM_MINUTE_CYCLE_15: 61,
  ALARM_MINUTE_CYCLE_20: 62,
  ALARM_MINUTE_RANDOM: 63,
  ALARM_SECOND_ANY: 60,
  ALARM_SECOND_CYCLE_15: 61,
  ALARM_SECOND_CYCLE_20: 62,
  ALARM_SECOND_RANDOM: 63,
  ALARM_WEEK_ALL: 0x7f,
  ALARM_ACTION_NO: 15,

  EXTEND_BEARER_MODE: {NONE: 0, GATT: 1, GATT_ADV: 2},
  rgbSequence: order('rgb', 'rbg', 'brg', 'bgr', 'grb', 'gbr') as Record<string, number | undefined>,
};
