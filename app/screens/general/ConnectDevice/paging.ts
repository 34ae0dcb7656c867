import {StyleSheet} from 'react-native';

export type PaginationStatus = 'firstLoad' | 'waiting' | 'loaded' | 'allLoaded' | 'loadFail';

export type Footer = 'waiting' | 'allLoaded' | 'loadFail';

/** Which footer tells where paging stands. */
export function footerFor(status: PaginationStatus, isLoadMore: boolean, count: number): Footer | undefined {
  if (!isLoadMore || status === 'loaded' || status === 'firstLoad') return undefined;
  return status === 'waiting' && !count ? undefined : status;
}

const HAIRLINE = StyleSheet.hairlineWidth;

/** Place of a row whose size is known beforehand, in points; the list has a header of its own size before it. */
export function fixedLayout(index: number, horizontal: boolean) {
  const [length, separator, header] = horizontal ? [200, 0, 100] : [72, HAIRLINE, 30];
  return {length, offset: (length + separator) * index + header, index};
}
