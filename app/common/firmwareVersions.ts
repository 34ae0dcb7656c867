import {compareLoosely} from '../utils/compareVersion';

/** Versions of lamp firmware are two characters, such as "51" or "5A", and compare as text: positive for a later `a`. */
export const compareFwVer = compareLoosely;

export function getMaxFwVer({
  nodesOta,
  fallbackVer = '51',
}: {
  nodesOta: readonly {version?: string}[] | null | undefined;
  fallbackVer?: string;
}): string {
  const versions = (nodesOta ?? []).flatMap(({version}) => version ?? []);
  return versions.length ? versions.reduce((max, one) => (compareFwVer(one, max) > 0 ? one : max)) : fallbackVer;
}
