import type {localeGet} from '../i18n';
import {random} from '../platform/random';

interface Locale {
  locale: string;
  localeGet: typeof localeGet;
}

/** The first free name of "Group1", "Group2" and so on; past the last number the name ends in random digits. */
export function genNewGroupName({
  config,
  groupsFetched,
  groupsNumberMax = 8,
}: {
  config: Locale;
  groupsFetched: readonly {name: string}[];
  groupsNumberMax?: number;
}): string {
  const word = config.localeGet(config.locale, 'Group');
  const taken = new Set(groupsFetched.map(({name}) => name));
  for (let n = 1; n < groupsNumberMax; n++) if (!taken.has(word + n)) return word + n;
  return word + random.uuid().slice(9, 13);
}

/** A language by its own name, followed by its name in the current language. */
export function languageSelect({config, localeRegion}: {config: Locale; localeRegion: string}): string {
  const own = config.localeGet(localeRegion, localeRegion);
  const current = config.localeGet(config.locale, localeRegion);
  return own === current ? own : `${own}-${current}`;
}
