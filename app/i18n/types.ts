import type {english} from './texts/english';

export type TextKey = keyof typeof english;

/** One language's texts. A key that it lacks is shown as the key itself. */
export type TextTable = Readonly<Record<string, string | undefined>>;

/** A table beside the English one: `Missing` names the keys that it leaves out, `Extra` those that only it holds. */
export type Translation<Missing extends TextKey = never, Extra extends string = never> = Record<
  Exclude<TextKey, Missing> | Extra,
  string
>;

/** Texts that screens look up although the English table has no row for them: they are shown as they stand. */
type TextWithoutRow =
  | 'Chat/log '
  | 'Dev'
  | 'FailedPleaseAddAgain'
  | 'Kq4m'
  | 'NFC'
  | 'NotSupported'
  | 'ON/OFF'
  | 'Ssid'
  | 'Starting up'
  | 'Threads'
  | 'password'
  | 'passwordNotEmpty'
  | 'ssid'
  | 'ssidNotEmpty';

/** True for `string` and for template types, whose value is only known at run time. */
type IsOpen<K extends string> = Record<never, never> extends Record<K, 1> ? true : false;

/**
 * What may be looked up: a literal must be a known key, so that a slip does not compile; a text that comes from data
 * (a server's answer, an error's message) passes, and is returned as it is when no row holds it.
 */
export type Lookup<K extends string> = IsOpen<K> extends true ? K : K extends TextKey | TextWithoutRow ? K : never;
