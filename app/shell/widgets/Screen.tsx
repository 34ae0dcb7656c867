import type {ReactElement, ReactNode} from 'react';
import {StyleSheet, View} from 'react-native';
import {config} from '../../configs/config';
import type {PictureName} from '../../images/pictures';
import {colors, size} from '../theme';
import {Nav, type NavSlot} from './Nav';
import {Picture, pictureNamed} from './Picture';

export interface ScreenProps {
  /** Without a title the page begins right below the status bar. */
  title?: string;
  onTitle?: () => void;
  onBack?: () => void;
  /** in place of the way back */
  left?: NavSlot;
  right?: NavSlot | ReactElement;
  /** stretched over the window; the edition's own unless told otherwise */
  ground?: PictureName;
  children?: ReactNode;
}

const editionGround = pictureNamed(config.backgroundImage);

/** Ground and title bar of a page. */
export const Screen = ({
  title,
  onTitle,
  onBack,
  left = onBack && {onPress: onBack},
  right,
  ground = editionGround,
  children,
}: ScreenProps) => (
  <View style={styles.page}>
    {ground && <Picture name={ground} width="100%" height="100%" style={StyleSheet.absoluteFill} />}
    {title === undefined ? (
      <View style={{height: size.statusBar}} />
    ) : (
      <Nav navs={{Left: left, Center: {text: title, onPress: onTitle}, Right: right}} />
    )}
    <View style={styles.body}>{children}</View>
  </View>
);

const styles = StyleSheet.create({
  page: {flex: 1, backgroundColor: colors.wall, overflow: 'hidden'},
  body: {flex: 1},
});
