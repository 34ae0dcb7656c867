import {isNum} from './validators';

/** The order of English texts, where case and accents make no difference. */
export const compareLoosely = new Intl.Collator('en', {sensitivity: 'base'}).compare;

/** 1 when `a` is newer, -1 when it is older. Parts are numbers where both are; a missing part is "0". */
export function compareVersion(a = '0.0.0', b = '0.0.0'): -1 | 0 | 1 {
  const left = a.split('.');
  const right = b.split('.');
  for (let i = 0; i < Math.max(left.length, right.length); i++) {
    const x = left[i] ?? '0';
    const y = right[i] ?? '0';
    const order = isNum(x) && isNum(y) ? (Number(x) | 0) - (Number(y) | 0) : compareLoosely(x, y);
    if (order) return order > 0 ? 1 : -1;
  }
  return 0;
}
