// Turns a text into the moving picture of a light string. Words before it choose colour and motion: "glow1:wave:Hello".

import {canvas} from '../../platform/canvas';
import {uptime} from '../../platform/uptime';
import {createBreath} from '../../utils/breath';
import {LOG} from '../../utils/log';
import {Color} from './color';
import {Encoder} from './encoder';
import {Motion} from './motion';
import {
  getConfig,
  getWordWrapConfig,
  type MotionTextConfig,
  type MotionTextOptions,
  validateInputs,
  type WordWrapOptions,
} from './options';
import {Parser} from './parser';

type MotionText = Awaited<ReturnType<Encoder['encode']>>;

const FONT = 'motion_text';

/** The letters of all languages are many, so they are read when a text is drawn for the first time. */
async function loadFont({font}: MotionTextConfig): Promise<void> {
  if (font !== FONT || canvas.fontNames().includes(FONT)) return;
  const {default: letters} = await import('./font.json');
  canvas.registerFont(letters, FONT);
}

/** Fails with a `ValueError` when the text or an option cannot be drawn. */
export async function getMotionText(
  message: string,
  options: MotionTextOptions = {},
  wordWrap: WordWrapOptions = {},
): Promise<MotionText> {
  validateInputs(message, options, wordWrap);
  const config = getConfig(options);
  await loadFont(config);
  const start = uptime();
  const text = new Parser(config, getWordWrapConfig(wordWrap)).parse(message);
  const color = new Color(config);
  const motion = new Motion(config);
  color.setColor(text.color);
  motion.setMotion(text.motion);
  const picture = await new Encoder(config, createBreath()).encode(motion.render(text.message, color));
  if (config.showLogs) LOG.extend('EFFECTS').debug(`A text of ${message.length} letters took ${uptime() - start} ms`);
  return picture;
}
