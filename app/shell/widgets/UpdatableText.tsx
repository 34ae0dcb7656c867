import {type Ref, useImperativeHandle, useState} from 'react';
import {Text, type TextProps} from './Text';

export interface UpdatableTextHandle {
  updateText(text: string): void;
  clearText(): void;
}

interface UpdatableTextProps extends TextProps {
  /** shown first, and again whenever its owner gives another one */
  initText?: string;
  ref?: Ref<UpdatableTextHandle>;
}

/** For what changes many times a second: the owner sets the text by reference, and nothing else is drawn again. */
export const UpdatableText = ({ref, ...props}: UpdatableTextProps) => {
  const {initText = ''} = props;
  const [{text, from}, setShown] = useState({text: initText, from: initText});
  if (from !== initText) setShown({text: initText, from: initText});
  useImperativeHandle(ref, () => {
    const updateText = (next: string) => setShown((shown) => ({...shown, text: next}));
    return {updateText, clearText: () => updateText('')};
  }, []);
  return <Text {...props}>{text}</Text>;
};
