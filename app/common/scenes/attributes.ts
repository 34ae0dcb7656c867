/** What sets a category of light strings apart from the others. */
export const lightStringAttr = {
  default: {},
  /** brightness at which flexible strings are driven at the most, 0..1 */
  linearLightFlex: {brightnessMax: 0.62},
} as const;
