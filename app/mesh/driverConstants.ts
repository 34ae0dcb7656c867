/** Values that all drivers share. */
export const driverConstants = {
  GROUP_ADDRESS_MASK: 0xff,
  defaultAllGroupAddress: 0xffff,
  // degrees, then percent
  HUE_MIN: 0,
  HUE_MAX: 360,
  SATURATION_MIN: 0,
  SATURATION_MAX: 100,
  BRIGHTNESS_MAX: 100,
  COLOR_TEMP_MIN: 5,
  COLOR_TEMP_MAX: 100,
  NODE_STATUS_OFF: 0,
  NODE_STATUS_ON: 1,
  RELAY_TIMES_MAX: 16,
  ALARM_CREATE: 0,
  ALARM_REMOVE: 1,
  ALARM_UPDATE: 2,
  ALARM_ENABLE: 3,
  ALARM_DISABLE: 4,
  ALARM_ACTION_TURN_OFF: 0,
  ALARM_ACTION_TURN_ON: 1,
  ALARM_ACTION_SCENE: 2,
  ALARM_TYPE_DAY: 0,
  ALARM_TYPE_WEEK: 1,
  /** where a firmware image tells its version */
  otaFileVersionOffset: 4,
  otaFileVersionLength: 2,
  /** Eyes see dark steps better than bright ones: PWM value by level, both 0..255. */
  gamma: Array.from({length: 256}, (_, level) => Math.floor(255 * (level / 255) ** 2.4 + 0.5)),

  canConfigEvenDisconnected: true,
  needRefreshMeshNodesBeforeConfig: false,
  needClaimedBeforeConnect: true,
  del4GroupStillSendOriginGroupAddress: true,
};

/** `magic`: the first byte of the images that fit. */
export const isFirmwareOf =
  (...magic: number[]) =>
  (image: ArrayLike<number>) =>
    image.length > 6 && magic.includes(image[0]) && image[1] === 0x80;
