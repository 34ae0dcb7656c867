import {config} from '../configs/config';
import {toasts} from '../platform/toasts';

interface Look {
  /** 2000 where absent */
  ms?: number;
  isError?: boolean;
  /** takes all touches while it stands */
  isModal?: boolean;
  /** second line */
  more?: string;
}

/** Shows a text over everything, in place of the one before: by its key, or as it is where it is none. */
export function say<K extends string>(
  key: Parameters<typeof config.localeGet<K>>[1],
  {ms, isError, isModal, more}: Look = {},
): void {
  toasts.show({
    type: 'centerText',
    text1: config.localeGet(config.locale, key as string),
    text2: more ?? '',
    visibilityTime: ms ?? 2000,
    ...((isError || isModal) && {props: {...(isError && {infoType: 'error'}), ...(isModal && {isModal})}}),
  });
}
