import {memo} from 'react';
import type {StyleProp, ViewStyle} from 'react-native';
import {type JsxAST, parse, SvgAst} from 'react-native-svg';
import {type PictureName, pictures} from '../../images/pictures';

const parsed = new Map<PictureName, JsxAST | null>();

const shapes = (name: PictureName) => {
  if (!parsed.has(name)) parsed.set(name, parse(pictures[name]));
  return parsed.get(name) ?? null;
};

/** The configuration names pictures as files ("home-bg_v2.png"). */
export const pictureNamed = (file: string): PictureName | undefined => {
  const name = file.replace(/\.\w+$/, '');
  return Object.hasOwn(pictures, name) ? (name as PictureName) : undefined;
};

export interface PictureProps {
  name: PictureName;
  width: number | '100%';
  height: number | '100%';
  style?: StyleProp<ViewStyle>;
}

/** Silent for screen readers: the words beside a picture say what it shows. */
export const Picture = memo(({name, width, height, style}: PictureProps) => (
  <SvgAst ast={shapes(name)} override={{width, height, style, 'aria-hidden': true}} />
));
