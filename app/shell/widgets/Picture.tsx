import {memo, useId, useMemo} from 'react';
import type {StyleProp, ViewStyle} from 'react-native';
import {type JsxAST, parse, SvgAst} from 'react-native-svg';
import {type PictureName, pictures} from '../../images/pictures';
import {colors} from '../theme';

const parsed = new Map<PictureName, JsxAST | null>();

/** As drawn for light walls; on dark ones ink would be lost. */
const source = (name: PictureName) =>
  pictures[name]
    .replaceAll('#212121', colors.figure)
    .replaceAll('#A29DAE', colors.cord)
    .replaceAll('#D3D0DB', colors.floor);

const shapes = (name: PictureName) => {
  if (!parsed.has(name)) parsed.set(name, parse(source(name)));
  return parsed.get(name) ?? null;
};

const isNamed = (name: PictureName) => pictures[name].includes(' id="');

/**
 * A browser looks a gradient up in the whole document, and finds nothing where the page that has it first is hidden. So
 * each drawing of such a picture has names of its own.
 */
function useShapes(name: PictureName): JsxAST | null {
  const own = useId().replace(/\W/g, '');
  return useMemo(
    () => (isNamed(name) ? parse(source(name).replace(/( id="|url\(#)/g, `$1${own}`)) : shapes(name)),
    [name, own],
  );
}

/** The configuration names pictures as files ("home-bg_v2.png"). */
export const pictureNamed = (file: string): PictureName | undefined => {
  const name = file.replace(/\.\w+$/, '');
  return Object.hasOwn(pictures, name) ? (name as PictureName) : undefined;
};

interface PictureProps {
  name: PictureName;
  width: number | '100%';
  height: number | '100%';
  style?: StyleProp<ViewStyle>;
}

/** Silent for screen readers: the words beside a picture say what it shows. */
export const Picture = memo(({name, width, height, style}: PictureProps) => (
  <SvgAst ast={useShapes(name)} override={{width, height, style, 'aria-hidden': true}} />
));
