/*
 * Splits the user's string into colour, motion and text. The constructor builds one pattern for
 * the leading effect words; parse applies it, falls back to the config for what is not named, and
 * hands the rest to sanitizeMessage, which cleans, shortens and wraps it.
 */
import {effectWords, type MotionTextConfig, ValueError, type WordWrapConfig} from './options';

const literally = (text: string) => text.replace(/[.*+?^${}()|[\]\\]/g, '\\$&');

/** Lines end at white space; a word that is too long gets a line of its own, unless words may be cut. */
export function wrapWords(text: string, {width, indent, newline, trim, cut, ...wrap}: WordWrapConfig): string {
  const pattern = cut ? `.{1,${width}}` : `.{1,${width}}(?:\\s+|$)|\\S+?(?:\\s+|$)`;
  // The u flag counts code points, so an emoji is one character and is not cut in half. match
  // gives null when nothing fits, hence the empty list.
  const lines = (text.match(new RegExp(pattern, 'gu')) ?? []).map((line) => wrap.escape(line.replace(/\n$/, '')));
  return indent + lines.map((line) => (trim ? line.replace(/[ \t]+$/, '') : line)).join(newline);
}

/** Separates a text from the effect words before it. */
export class Parser {
  private readonly prefix: RegExp;

  constructor(
    private readonly config: MotionTextConfig,
    private readonly wordWrap: WordWrapConfig,
  ) {
    const suffix = literally(config.suffix);
    const color = `(?:${effectWords.color.join('|')})${suffix}`;
    const motion = `(?:${effectWords.motion.join('|')})${suffix}`;
    // Either order, but one word of each kind: "red:green:Hi" loses only "red:" and draws
    // "green:Hi".
    this.prefix = new RegExp(`^(?:${color}(?:${motion})?|${motion}(?:${color})?)`, 'i');
  }

  parse(text: string) {
    const {suffix, color, motion} = this.config;
    const prefix = this.prefix.exec(text)?.[0] ?? '';
    const words = prefix.toLowerCase().split(suffix.toLowerCase());
    const chosen = (names: readonly string[]) => words.filter((word) => names.includes(word)).at(-1);
    return {
      color: chosen(effectWords.color) ?? color,
      motion: chosen(effectWords.motion) ?? motion,
      message: this.sanitizeMessage(text, prefix),
    };
  }

  sanitizeMessage(text: string, prefix: string): string {
    const {supportNonAscii, replacement, trimStart, maxMessageLength} = this.config;
    let message = text.slice(prefix.length);
    // A run of such characters becomes a single replacement. The function keeps a "$&" in it
    // literal.
    if (!supportNonAscii) message = message.replace(/[^\t\n -_a-~]+/g, () => replacement);
    if (trimStart) message = message.trimStart();
    message = message.slice(0, maxMessageLength);
    // Checked last, since the steps above may leave only blanks.
    if (!message.trim()) throw new ValueError('message cannot be empty');
    return wrapWords(message, this.wordWrap);
  }
}
