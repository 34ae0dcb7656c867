// What the numbers that a light string advertises mean.

/** `n`: the app whose firmware the string runs. A scan lists only strings of this app. */
export const particularAppNameLightString: Readonly<Record<number, string | undefined>> = {
  1: 'Wiskel',
  2: 'BEXARO',
  3: '旧固件',
  4: 'Zodivar',
  5: 'Fendra Dancing Lights',
  6: 'Yorsel',
  100: 'Ixmere',
};

/** `o`: how the colours are driven. */
export const particularColorTypeLightString: Readonly<Record<number, string | undefined>> = {
  1: 'RGB point control',
  2: 'RGBW point control',
  3: 'RBW point control',
  4: 'RGB sync flash',
  5: 'RGB sync',
  6: 'AB code monochrom sync',
  7: 'monochrom sync',
};

export const particularBulbTypeLightString = {1: 'plug light', 2: 'chip light'} as const;

export const particularBulbChipLightString = {
  1: '256 time sequence',
  2: '512 time sequence',
  3: '2811 time sequence',
  4: '2812 time sequence',
  5: '9904 time sequence',
  6: '5590 time sequence',
  7: '9073 time sequence',
} as const;

export const particularHwFormLightString = {
  1: 'one wireway point control (581 tube)',
  2: 'one wireway point control (triode)',
  3: 'one wireway four wire',
  4: 'two wireway point control (triode)',
} as const;
