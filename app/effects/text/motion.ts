import {canvas} from '../../platform/canvas';
import type {DrawingContext, Pixels} from '../../platform/canvas/types';
import type {Color} from './color';
import {isAnimated, type MotionTextConfig} from './options';

/** Frames are drawn when they are asked for, since a long text would take much memory. All have one size. */
export interface Frames {
  length: number;
  at(frame: number): Pixels;
}

interface Line {
  text: string;
  width: number;
  height: number;
  ascent: number;
}

/** Draws one frame of a line, and gives the canvas. */
type Drawer = (line: Line, frame: number, fillStyle: string) => DrawingContext;

interface Wave {
  /** of the height of the line */
  amplitude: number;
  /** how often the pattern runs through in a cycle, times four */
  speed: number;
  /** The letters go aside too. */
  isDiagonal?: boolean;
  /** how far a letter stands off, from the wave at its place and the part of the cycle that is over */
  distance(wave: number, part: number): number;
}

const wave: Wave = {amplitude: 1 / 3, speed: 1, distance: (height) => 1 + height};
const wave2: Wave = {...wave, amplitude: 1 / 6, isDiagonal: true};
const shake: Wave = {
  amplitude: 1 / 3,
  speed: 6,
  distance: (height, part) => (part > 0.5 ? 1 : 1 + height * (1 - 2 * part)),
};

/** Rows stand closer than letters are high. */
const PITCH = 0.85;

/** Where a window of this size begins in the middle of an area. */
export const getImageDataSxOrSy = (full: number, window: number) => full / 2 - window / 2;

/** Pixels are lit in the colour of the text, or not at all. */
function gradient2FillStyle({data}: Pixels, fillStyle: string, threshold: number): void {
  const [r, g, b] = canvas.colorOf(fillStyle);
  const lit = ((255 << 24) | (b << 16) | (g << 8) | r) >>> 0;
  const words = new Uint32Array(data.buffer);
  for (let i = 0; i < words.length; i++) if (words[i] >>> 24) words[i] = words[i] >>> 24 > threshold ? lit : 0;
}

/** Lays a text out, and moves it from frame to frame. */
export class Motion {
  private draw: Drawer;
  private readonly drawers: Record<string, Drawer | undefined>;
  private name = 'none';

  constructor(private readonly config: MotionTextConfig) {
    const still: Drawer = (line, _, fillStyle) => this.lineAt(line, fillStyle, 0, line.ascent);
    this.drawers = {
      none: still,
      wave: this.waving(wave),
      wave2: this.waving(wave2),
      shake: this.waving(shake),
      scroll: (line, frame, fillStyle) => {
        const x = Math.round(line.width - ((2 * frame) / config.totalFrames) * line.width);
        return this.lineAt(line, fillStyle, x, line.ascent);
      },
      slide: (line, frame, fillStyle) => this.lineAt(line, fillStyle, 0, this.slidAt(line, frame)),
    };
    this.draw = still;
  }

  setMotion(name: string): void {
    this.name = name;
    this.draw = this.drawers[name] ?? this.draw;
  }

  render(text: string, color: Color): Frames {
    if (!isAnimated(color.name, this.name)) {
      return {length: 1, at: () => this.renderNoneStatic(text, color.calculate(0))};
    }
    const lines = text.split('\n').map((line) => this.measured(line));
    const frameOf = (line: Line, frame: number) => {
      const fillStyle = color.calculate(frame);
      return this.cut(this.draw(line, frame, fillStyle), line.width, line.height, fillStyle);
    };
    return {
      length: this.config.totalFrames,
      at: (frame) =>
        lines.length === 1 ? frameOf(lines[0], frame) : joined(lines.map((line) => frameOf(line, frame))),
    };
  }

  private context(width: number, height: number, fillStyle: string): DrawingContext {
    const {scale, font, imageSmoothingEnabled} = this.config;
    return Object.assign(canvas.create(width, height), {
      imageSmoothingEnabled,
      font: `${16 * scale}px ${font}`,
      shadowColor: 'black',
      shadowOffsetX: scale,
      shadowOffsetY: scale,
      fillStyle,
    });
  }

  private measured(text: string): Line {
    const {width, actualBoundingBoxAscent, actualBoundingBoxDescent} = this.context(0, 0, 'black').measureText(text);
    const height = actualBoundingBoxAscent + actualBoundingBoxDescent + this.config.scale;
    return {text, width, height, ascent: actualBoundingBoxAscent};
  }

  private lineAt({text, width, height}: Line, fillStyle: string, x: number, y: number): DrawingContext {
    const context = this.context(width, height, fillStyle);
    context.fillText(text, x, y);
    return context;
  }

  /** The line comes in at the start of the cycle and leaves at its end, a sixth of it each. */
  private slidAt({ascent, height}: Line, frame: number): number {
    const {totalFrames, version} = this.config;
    const sixth = Math.round(totalFrames / 6);
    const away = frame < sixth ? sixth - frame : Math.min(0, totalFrames - sixth - frame);
    const way = version === 'classic' ? -1 : 1;
    return Math.round(ascent + way * (away / sixth || 0) * height);
  }

  private waving({amplitude, speed, isDiagonal, distance}: Wave): Drawer {
    return ({text, width, height, ascent}, frame, fillStyle) => {
      const most = height * amplitude;
      const context = this.context(
        isDiagonal ? Math.round(width + 2 * most) : width,
        Math.round(height + 2 * most),
        fillStyle,
      );
      const part = frame / this.config.totalFrames;
      let x = 0;
      for (const [k, letter] of Array.from(text).entries()) {
        const away = most * distance(Math.sin(Math.PI * (k / 6 + 8 * speed * part)), part);
        context.fillText(letter, isDiagonal ? Math.round(x + away) : x, Math.round(ascent + away));
        x += context.measureText(letter).width;
      }
      return context;
    };
  }

  private renderNoneStatic(text: string, fillStyle: string): Pixels {
    const lines = text.split('\n');
    const isVertical = this.config.verticalText;
    const rows = isVertical ? lines.flatMap((line) => Array.from(line)) : lines;
    const most = (side: 'width' | 'height' | 'ascent') => Math.max(...lines.map((line) => this.measured(line)[side]));
    const [height, ascent] = [most('height'), most('ascent')];
    const width = isVertical ? height : most('width');
    const fullHeight = height * (PITCH * rows.length + 1 - PITCH);
    const context = this.context(width, fullHeight, fillStyle);
    if (isVertical) context.textAlign = 'center';
    for (const [i, row] of rows.entries())
      context.fillText(row, isVertical ? width / 2 : 0, ascent + i * height * PITCH);
    return this.cut(context, width, fullHeight, fillStyle, lines.length > 1);
  }

  private cut(
    context: DrawingContext,
    fullWidth: number,
    fullHeight: number,
    fillStyle: string,
    isWhole = false,
  ): Pixels {
    const {width, height, imageGradientEnabled, gradientThreshold} = this.config;
    const [w, h] = isWhole ? [fullWidth, fullHeight] : [width || fullWidth, height || fullHeight];
    const pixels = context.getImageData(getImageDataSxOrSy(fullWidth, w), getImageDataSxOrSy(fullHeight, h), w, h);
    if (!imageGradientEnabled) gradient2FillStyle(pixels, fillStyle, gradientThreshold);
    return pixels;
  }
}

/** One below the other. */
function joined(frames: readonly Pixels[]): Pixels {
  const width = Math.max(...frames.map((frame) => frame.width));
  const height = frames.reduce((sum, frame) => sum + frame.height, 0);
  const context = canvas.create(width, height);
  let y = 0;
  for (const frame of frames) {
    context.putImageData(frame, 0, y);
    y += frame.height;
  }
  return context.getImageData(0, 0, width, height);
}
