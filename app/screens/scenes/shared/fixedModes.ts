/** Effects that every lamp knows by their place in this list. They are called so in every language. */
export const fixedModes = [
  '普通',
  '闪烁',
  '轮闪step2',
  '轮闪step3',
  '随机',
  '随机颜色',
  '渐变',
  '高级渐变',
  '变色1',
  '变色2',
] as const;

export const modeName = (scene: number): string => fixedModes[scene] ?? String(scene);

/** Colours that go with them where a driver takes colours by number. */
export const modeColorIds = [1, 2, 3, 4, 5];
