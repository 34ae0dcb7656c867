// The sources of native modules, as packages bring them.

import {existsSync, readdirSync, readFileSync} from 'node:fs';
import {join} from 'node:path';
import {root} from '../prepare.mjs';

const foldersIn = (folder) => (existsSync(folder) ? readdirSync(folder).map((name) => join(folder, name)) : []);

/** Those of the app itself are built like packages. */
export const packages = () => [
  ...foldersIn(join(root, 'node_modules')).flatMap((path) => (/[\\/]@[^\\/]+$/.test(path) ? foldersIn(path) : path)),
  ...foldersIn(join(root, 'modules')),
];

/** What the files below a folder hold, of those whose path fits. */
export const textsIn = (folder, fits) =>
  existsSync(folder)
    ? readdirSync(folder, {recursive: true})
        .filter((name) => fits.test(name))
        .map((name) => readFileSync(join(folder, name), 'utf8'))
    : [];

const literal = /"""[\s\S]*?"""|"(?:\\.|[^"\\\n])*"|'(?:\\.|[^'\\])'/.source;
const LITERAL = new RegExp(literal, 'y');
const COMMENT = new RegExp(`(${literal})|/\\*[\\s\\S]*?\\*/|//.*`, 'g');
const pairs = {'(': ')', '[': ']', '{': '}', '<': '>'};

/** Where the bracket at this place is closed. */
export function endOf(text, start) {
  const [open, close] = [text[start], pairs[text[start]]];
  for (let at = start, depth = 0; at < text.length; at++) {
    LITERAL.lastIndex = at;
    if (LITERAL.test(text)) at = LITERAL.lastIndex - 1;
    else if (text[at] === open) depth++;
    else if (text[at] === close && text[at - 1] !== '-' && --depth === 0) return at;
  }
  throw new Error(`A bracket is never closed: ${text.slice(start, start + 80)}`);
}

/** Splits at commas outside of brackets. */
export function splitList(text) {
  const parts = [''];
  for (let at = 0; at < text.length; at++) {
    if (text[at] in pairs) {
      const end = endOf(text, at);
      parts[parts.length - 1] += text.slice(at, end + 1);
      at = end;
    } else if (text[at] === ',') parts.push('');
    else parts[parts.length - 1] += text[at];
  }
  return parts.map((part) => part.trim()).filter(Boolean);
}

export const withoutComments = (text) => text.replace(COMMENT, (_, kept = '') => kept);

/** A text that stands there itself, or under a name. */
export const textNamed = (name, source) =>
  name?.startsWith('"') ? name.slice(1, -1) : new RegExp(`\\b${name}\\s*=\\s*"([^"]+)"`).exec(source)?.[1];
