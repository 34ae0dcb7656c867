import {files} from '../platform/files';
import {getDate} from './dates';

export const logFileName = 'logs.txt';
export const logFilePath = files.folders.external;
export const logFileFullPath = `${logFilePath}/${logFileName}`;

type Level = 'debug' | 'info' | 'warn' | 'error';
type LogChannel = Record<Level, (...parts: unknown[]) => void>;

const append = async (lines: string) => files.append(logFileFullPath, lines);

let day = '';
/** The log holds one day. Phones tell when it was last written, not when it was begun, and may keep the app alive overnight. */
async function beginDay(today: string): Promise<void> {
  day = today;
  const {modifiedAt} = await files.stat(logFileFullPath);
  if (getDate(modifiedAt) !== today) await files.remove(logFileFullPath);
}

let waiting = '';
let writing: Promise<void> | undefined;

/** A line goes to the file at once, as the app may end right after it; those that come meanwhile follow together. */
async function write(): Promise<void> {
  while (waiting) {
    const today = getDate();
    // At first there is none.
    if (today !== day) await beginDay(today).catch(() => {});
    const lines = waiting;
    waiting = '';
    // A log that cannot be written must never disturb what is being logged.
    await append(lines).catch(() => {});
  }
  writing = undefined;
}

/** Ends when every line logged so far is in the file: for whoever is about to read or share it. */
export const flushLog = async (): Promise<void> => writing;

/** Whoever fills the log with one answer of a server has no room for what follows. */
const LONGEST_LINE = 20_000;
/** So much of it is looked through for secrets, which takes phones a while. */
const LONGEST_TEXT = 3 * LONGEST_LINE;
/** A secret may begin so far before the end of that, and is not known for one then. */
const LONGEST_SECRET = 4000;

const BYTE = '(?:25[0-5]|2[0-4]\\d|1?\\d?\\d)';
const SECRET =
  '(?:\\w{0,40}(?:password|passwd|pwd|passphrase|token|secret|psk|key|signature|seed|mesh_?name|verif_?code)\\w{0,40}|\\w{0,40}pass)';

/** What is never logged, and what stands in its place. */
const secrets: readonly [RegExp, string][] = [
  [/\b[\da-f]{32,}\b/gi, '***'],
  // The same sixteen bytes or more as numbers, in a list or by their places.
  [new RegExp(`(?<![\\d.])(?:${BYTE}, ?){15,}${BYTE}(?![\\d.])`, 'g'), '***'],
  [new RegExp(`(?:"\\d+":${BYTE},){15,}"\\d+":${BYTE}(?!\\d)`, 'g'), '***'],
  // As devices print them.
  [/\b(?:0x)?[\da-f]{2}([ :-]|, ?)(?:0x)?[\da-f]{2}(?:\1(?:0x)?[\da-f]{2}){14,}\b/gi, '***'],
  // The seed of an account among peers.
  [/\b[\da-z]{48}\b/gi, '***'],
  [/\b(Bearer|Basic)\s+[^\s"]+/gi, '$1 ***'],
  // In a record, and in one that stands as a text in another, whose quotes are escaped.
  [new RegExp(`(?<!\\\\)((\\\\+)"${SECRET}\\2":\\s*)\\2"(?:(?!(?<!\\\\)\\2")[^])*(?:\\2"|$)`, 'gi'), '$1$2"***$2"'],
  [new RegExp(`("${SECRET}":\\s*)(?:"(?:[^"\\\\]|\\\\.)*(?:"|\\\\?$)|\\[[^\\]]*(?:\\]|$)|-?\\d+)`, 'gi'), '$1"***"'],
  // In the address of a request, or in a text.
  [new RegExp(`\\b(${SECRET}=)[^&\\s"']+`, 'gi'), '$1***'],
  [/(\/\/)[^/\s:@"]+:[^/\s@"]+@/g, '$1***@'],
];

/** Callers log addresses, opcodes and counts. This catches a record with keys or tokens that slips in all the same. */
export const withoutSecrets = (line: string) =>
  secrets.reduce((text, [form, instead]) => text.replace(form, instead), line);

function toLine(text: string): string {
  const line = withoutSecrets(text.slice(0, LONGEST_TEXT));
  const end = text.length > LONGEST_TEXT ? line.length - LONGEST_SECRET : line.length;
  return line.slice(0, Math.max(0, Math.min(LONGEST_LINE, end)));
}

function toText(part: unknown): string {
  if (part instanceof Error) return part.stack ?? String(part);
  if (typeof part !== 'object') return String(part);
  try {
    return JSON.stringify(part);
  } catch {
    return String(part);
  }
}

function channel(name: string): LogChannel {
  const writer =
    (level: Level) =>
    (...parts: unknown[]) => {
      const message = toLine(parts.map(toText).join(' '));
      waiting += `${new Date().toISOString()} ${name}${level.toUpperCase()} ${message}\n`;
      writing ??= write();
    };
  return {debug: writer('debug'), info: writer('info'), warn: writer('warn'), error: writer('error')};
}

/** The log of the app: one file, with a named channel for each module. */
export const LOG = {...channel(''), extend: (name: string) => channel(`${name} `)};
