/*
 * Turns a colour word and a frame number into a CSS colour. setColor looks the word up among the
 * glows and flashes of the configured version, then among the still colours, and keeps the outcome
 * as a function of the frame. calculate runs that function, so until setColor is called the text
 * is white.
 */
import {canvas} from '../../platform/canvas';
import type {Rgb} from '../../utils/colors';
import type {MotionTextConfig} from './options';

const yellow: Rgb = [255, 255, 0];
const red: Rgb = [255, 0, 0];
const green: Rgb = [0, 255, 0];
const cyan: Rgb = [0, 255, 255];
const purple: Rgb = [255, 0, 255];
const white: Rgb = [255, 255, 255];
const lightGreen: Rgb = [128, 255, 128];
const darkGreen: Rgb = [0, 176, 0];
const blue: Rgb = [0, 0, 255];

/**
 * Blue, lightGreen and darkGreen serve only glows and flashes, so "blue" as a text colour is read
 * by canvas.colorOf.
 */
const plain: Record<string, Rgb | undefined> = {yellow, red, green, cyan, purple, white};

/** The colours that a text passes through in one cycle. */
const glows: Record<MotionTextConfig['version'], Record<string, Rgb[] | undefined>> = {
  classic: {
    glow1: [red, yellow, green, cyan, red],
    glow2: [red, purple, blue, red],
    glow3: [white, green, white, cyan, white],
  },
  modern: {
    glow1: [cyan, green, yellow, red, cyan],
    glow2: [red, blue, purple, red],
    glow3: [cyan, white, green, white, cyan],
  },
};
const flashes: typeof glows = {
  classic: {flash1: [red, yellow], flash2: [cyan, blue], flash3: [darkGreen, lightGreen]},
  modern: {flash1: [red, yellow], flash2: [blue, cyan], flash3: [darkGreen, lightGreen]},
};

/** The user may write any word, also one that every record knows. */
const of = <T>(words: Record<string, T>, name: string) => (Object.hasOwn(words, name) ? words[name] : undefined);

/** The colour of a text in each frame. */
export class Color {
  /** the word that chose it */
  name = '';
  private colorFunction: (frame: number) => Rgb = () => white;

  constructor(private readonly config: Pick<MotionTextConfig, 'version' | 'fps' | 'totalFrames'>) {}

  /** A word, or any CSS colour. */
  setColor(name: string): void {
    const {version} = this.config;
    const [glow, flash] = [of(glows[version], name), of(flashes[version], name)];
    const still = of(plain, name) ?? canvas.colorOf(name);
    this.name = name;
    this.colorFunction = (frame) => (glow ? this.getGlow(frame, glow) : flash ? this.getFlash(frame, flash) : still);
  }

  calculate = (frame: number): string => `rgb(${this.colorFunction(frame).join(',')})`;

  /**
   * With 60 frames and five colours a segment is 15 frames. Frame 20 of the classic glow1 gives i
   * = 1 and part = 1/3, a third of the way from yellow to green: [170, 255, 0].
   */
  getGlow(frame: number, sequence: readonly Rgb[]): Rgb {
    const segment = this.config.totalFrames / (sequence.length - 1);
    const i = Math.floor(frame / segment);
    const part = (frame % segment) / segment;
    // At frame = totalFrames the last colour has no successor, so it blends into itself.
    const next = sequence[i + 1] ?? sequence[i];
    return sequence[i].map((from, channel) => from + Math.round((next[channel] - from) * part)) as Rgb;
  }

  getFlash(frame: number, [first, second]: readonly Rgb[]): Rgb {
    const {fps} = this.config;
    // Two flashes a second: at 20 fps frames 0 to 4 show the first colour, 5 to 9 the second, and
    // frame 10 starts again.
    return ((2 * frame) % fps) * 2 >= fps ? second : first;
  }
}
