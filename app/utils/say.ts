import {config} from '../configs/config';
import {toasts} from '../platform/toasts';

interface Look {
  /** 2000 where absent */
  ms?: number;
  /** until the next text */
  stays?: boolean;
  isError?: boolean;
  /** takes all touches while it stands */
  isModal?: boolean;
  /** second line */
  more?: string;
  /** name of the lamp or group that it is about; it stands first, and the text below it */
  about?: string;
  /** It goes with the dialog in which it was said. */
  isOfWindow?: boolean;
}

/** Shows a text over everything, in place of the one before: by its key, or as it is where it is none. */
export function say<K extends string>(
  key: Parameters<typeof config.localeGet<K>>[1],
  {ms, stays, isError, isModal, more, about, isOfWindow}: Look = {},
): void {
  const text = config.localeGet(config.locale, key as string);
  toasts.show({
    type: 'centerText',
    text1: about ?? text,
    text2: more ?? (about === undefined ? '' : text),
    visibilityTime: ms ?? 2000,
    ...(stays && {autoHide: false}),
    ...(isOfWindow && {isOfWindow}),
    ...((isError || isModal) && {props: {...(isError && {infoType: 'error'}), ...(isModal && {isModal})}}),
  });
}

/** Says why a dialog cannot close yet. When the next press closes it, that does not hold any more. */
export const refuse = (reason: Parameters<typeof say>[0], about?: string) => say(reason, {about, isOfWindow: true});
