// Chinese characters take the room of two Latin letters.

const isWide = (code: number) => code > 0xff;

function displayWidth(text: string): number {
  let width = 0;
  for (let i = 0; i < text.length; i++) width += isWide(text.charCodeAt(i)) ? 2 : 1;
  return width;
}

/** The longest beginning that fits the width, never ending in half a character. */
export function subString(text: string, width: number, ellipsis = false): string {
  let used = 0;
  let end = 0;
  for (const character of text) {
    used += displayWidth(character);
    if (used > width) return text.slice(0, end) + (ellipsis ? '...' : '');
    end += character.length;
  }
  return text;
}

export function padEnd(text: string, width: number, pad = ' '): string {
  return text && text + pad.repeat(Math.max(0, width - displayWidth(text)));
}

export function checkAllChinese(text: string): boolean {
  for (let i = 0; i < text.length; i++) if (!isWide(text.charCodeAt(i))) return false;
  return true;
}
