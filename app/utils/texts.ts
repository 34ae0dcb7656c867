export const trim = (text: string) => text.trim();

/** Repeated until it is `length` characters long; an empty text stays empty. */
export function expandString(text: string, length: number): string {
  return text === '' ? '' : text.repeat(Math.ceil(length / text.length)).slice(0, length);
}

/** "1.500" reads "1.5"; a number without a decimal point keeps its zeros. */
export function removeZoreAtTheEnd(number: string): string {
  return number.includes('.') ? number.replace(/\.?0*$/, '') : number;
}

/** Shifts the character codes. This hides a text from a glance; it is no cipher. */
export function encrypt(text: string, n = 1): string {
  return Array.from({length: text.length}, (_, i) => String.fromCharCode(text.charCodeAt(i) + n)).join('');
}
export const decrypt = (text: string, n = 1) => encrypt(text, -n);
export const encrypt1stChar = (text: string, n = 1) => encrypt(text.slice(0, 1), n) + text.slice(1);
export const decrypt1stChar = (text: string, n = 1) => encrypt1stChar(text, -n);

/** Server address without scheme and port. */
export function addr2Domain(address: string): string {
  return address.replace(/^http.*\/\//, '').replace(/:.*/, '');
}

export const parseImgUrl = (address: string) => (address.startsWith('//') ? `http:${address}` : address);

/** The first free file name of "name.txt", "name (1).txt", "name (2).txt", as browsers name downloads. */
export function autoRenameLikeWeb(taken: string[], base: string, extension: string): string {
  const names = new Set(taken);
  let name = base;
  while (names.has(`${name}.${extension}`)) {
    const numbered = /^(.* )\((\d+)\)$/s.exec(name);
    name = numbered ? `${numbered[1]}(${Number(numbered[2]) + 1})` : `${name} (1)`;
  }
  return `${name}.${extension}`;
}

const MOST_NAMES = 3;
/** The first names of many, and how many there are besides. */
export function someNames(named: readonly {n?: string}[]): string {
  const names = named.slice(0, MOST_NAMES).map(({n}) => n);
  return names.join(', ') + (named.length > MOST_NAMES ? ` +${named.length - MOST_NAMES}` : '');
}
