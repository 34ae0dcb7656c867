const EMOJI = /\ufe0f|[\u00a9\u00ae\u203c-\u3299\u{1f004}-\u{1f3ff}\u{1f400}-\u{1f7ff}\u{1f800}-\u{1faf8}]/u;

export const hasEmoji = (text: string) => EMOJI.test(text);

const SINGLE_EMOJI =
  /^[\u2100-\u27ff\u2b05-\u2b07\u2934\u2935\u3297-\u3299\u00a9\u00ae\u303d\u3030\u2b55\u2b1c\u2b1b\u2b50]$/;
const KEYCAP = 0x20e3;

/** True for a text that is one emoji, or that holds a pictograph or a keycap. */
export function isEmojiCharacter(text: string): boolean {
  if (text.length === 1) return SINGLE_EMOJI.test(text);
  for (let i = 0; i < text.length; i++) {
    const unit = text.charCodeAt(i);
    if (unit >= 0xd800 && unit <= 0xdbff) {
      const point = (unit - 0xd800) * 0x400 + (text.charCodeAt(i + 1) - 0xdc00) + 0x10000;
      if (point >= 0x1d000 && point <= 0x1f77f) return true;
    } else if (text.charCodeAt(i + 1) === KEYCAP) return true;
  }
  return false;
}
