/** The user's input cannot be drawn. */
export class ValueError extends Error {
  override name = 'ValueError';
}

const colorWords = [
  ...['yellow', 'red', 'green', 'cyan', 'purple', 'white'],
  ...['glow1', 'glow2', 'glow3', 'flash1', 'flash2', 'flash3'],
];
const motionWords = ['wave', 'wave2', 'shake', 'scroll', 'slide'];

/** The words that may stand before a text, as in "glow1:wave:Hello", and what each of them sets. */
export const effectWords = {color: colorWords, motion: motionWords};
export const isAnimated = (color: string, motion: string) => motion !== 'none' || /^(glow|flash)[123]$/.test(color);

const defaults = {
  /** effect set: colours of the glows and flashes, and the way of the slide */
  version: 'classic' as 'classic' | 'modern',
  /** a word of the above or any CSS colour, where the text names none */
  color: 'yellow',
  motion: 'none' as string,
  /** pixels to cut out of the middle of each frame; 0: all */
  width: 0,
  height: 0,
  /** one letter a row, where the text stands still */
  verticalText: false,
  /** ends each of the words before a text */
  suffix: ':',
  /** takes the place of characters that are not ASCII when these are not wanted */
  replacement: '',
  supportNonAscii: true,
  trimStart: false,
  maxMessageLength: 280,
  /** Letters are 16 times as high. */
  scale: 2,
  font: 'motion_text',
  fps: 20,
  /** ms */
  cycleDuration: 3000,
  imageSmoothingEnabled: true,
  /** false: pixels are either lit or not, as `gradientThreshold` says of their alpha (0..255) */
  imageGradientEnabled: true,
  gradientThreshold: 100,
  showLogs: false,
  /** "ArrayOfImageData": the frames; "Buffer": the bytes of a GIF; else these as a list of numbers */
  returnBufferType: 'Buffer' as string,
};

export type MotionTextOptions = {[K in keyof typeof defaults]?: (typeof defaults)[K] | undefined};

const merged = <T extends object>(usual: T, given: {[K in keyof T]?: T[K] | undefined}): T => ({
  ...usual,
  ...(Object.fromEntries(Object.entries(given).filter(([, value]) => value !== undefined)) as Partial<T>),
});

export function getConfig(options: MotionTextOptions) {
  const config = merged(defaults, options);
  const delayPerFrame = 1000 / config.fps;
  return {...config, delayPerFrame, totalFrames: Math.round(config.cycleDuration / delayPerFrame)};
}
export type MotionTextConfig = ReturnType<typeof getConfig>;

const wrapDefaults = {
  /** characters */
  width: 50,
  indent: '',
  newline: '\n',
  escape: (line: string) => line.trimEnd(),
  trim: false,
  /** breaks words too */
  cut: false,
};
export type WordWrapOptions = Partial<typeof wrapDefaults>;
export const getWordWrapConfig = (options: WordWrapOptions) => merged(wrapDefaults, options);
export type WordWrapConfig = ReturnType<typeof getWordWrapConfig>;

const atLeast = (least: number) => (value: unknown) => Number.isFinite(value) && (value as number) >= least;
const positive = (value: unknown) => Number.isFinite(value) && (value as number) > 0;

/** What later steps rely on. */
export function validateInputs(message: unknown, options: MotionTextOptions, wordWrap: WordWrapOptions): void {
  const config = getConfig(options);
  const {version, motion, suffix, fps, cycleDuration, totalFrames} = config;
  const {width} = getWordWrapConfig(wordWrap);
  const sizes = ['scale', 'width', 'height', 'maxMessageLength', 'gradientThreshold'] as const;
  const wrong = [
    typeof message !== 'string' && 'message must be a text',
    version !== 'classic' && version !== 'modern' && 'version must be "classic" or "modern"',
    motion !== 'none' &&
      !effectWords.motion.includes(motion) &&
      `motion must be one of none, ${motionWords.join(', ')}`,
    !suffix && 'suffix cannot be empty',
    !(positive(fps) && positive(cycleDuration) && totalFrames >= 1) &&
      'fps and cycleDuration must give a frame or more',
    ...sizes.map((name) => !atLeast(0)(config[name]) && `${name} cannot be negative`),
    !(Number.isInteger(width) && width > 0) && 'the width of lines must be a whole number above 0',
  ].find((text) => text);
  if (wrong) throw new ValueError(wrong);
}
