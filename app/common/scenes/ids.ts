// Effects that the app treats in a way of their own, by the number that the lamp plays.

/** its items are texts */
export const sceneIdSubtitle = 46;
export const sceneIdRevolvingSkirt = 52;
export const sceneIdRevolvingSkirt1 = 53;
/** the effect that the user paints bulb by bulb */
export const sceneIdData = 128;
/** plays a list of effects that the string keeps as a file */
export const sceneIdComboScene = 158;
export const sceneIdBulbsDetect = 159;
export const sceneIdEmbededGifs = 160;
/** files are moved to the string, stored and shown under this number */
export const sceneIdDatas = 161;
/** animated pictures */
export const sceneIdEmbededRealGifs = 162;
/** still pictures */
export const sceneIdEmbededSlideBmps = 163;

// Items that the user makes have numbers of these ranges, built-in ones count from the base.
export const subsceneIdSubtitleMin = 0;
export const subsceneIdSubtitleMax = 10;
export const subsceneIdEmbededRealGifsMin = 0;
export const subsceneIdEmbededRealGifsMax = 10;
export const subsceneIdEmbededSlideBmpsMin = 0;
export const subsceneIdEmbededSlideBmpsMax = 10;
export const embededRealGifsIdBase = 1000;
export const embededSlideBmpsIdBase = 1000;

export const lightStringFakeColorSceneIds = [5, 10, 14, 15, 16, 17, 39, 45, 160, 161, 162, 163, 128];
export const lightStringReadonlySceneIds = [39];
export const lightStringRwTypeSceneIds = [
  3, 9, 11, 18, 19, 22, 23, 24, 25, 27, 28, 31, 33, 34, 35, 36, 38, 40, 41, 44, 45,
];
