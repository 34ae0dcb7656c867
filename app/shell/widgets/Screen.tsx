import {NavigationContext} from '@react-navigation/native';
import {type ContextType, type ReactElement, type ReactNode, useContext, useEffect, useRef, useState} from 'react';
import {StyleSheet, View} from 'react-native';
import {appIdentity, config} from '../../configs/config';
import type {PictureName} from '../../images/pictures';
import {assistance} from '../../platform/assistance';
import {colors, size} from '../theme';
import {forgetTouch, placeToasts} from '../toasts/place';
import {useLying} from './ListFrame';
import {Nav, type NavSlot} from './Nav';
import {Picture, pictureNamed} from './Picture';
import {Text} from './Text';
import {Uncovered} from './Uncovered';

export interface ScreenProps {
  /** Without a title the page begins right below the status bar. */
  title?: string;
  /** what the page is called where its title does not tell */
  name?: string;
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

/** Whether the page is the one that can be seen. Those outside the navigation always are. */
function useShown(navigation: ContextType<typeof NavigationContext>): boolean {
  const [isShown, setShown] = useState(true);
  useEffect(() => {
    const ends = [
      navigation?.addListener('focus', () => setShown(true)),
      navigation?.addListener('blur', () => setShown(false)),
    ];
    return () => {
      for (const end of ends) end?.();
    };
  }, [navigation]);
  return isShown;
}

/** Ground and title bar of a page. */
export const Screen = ({
  title,
  name = title,
  onTitle,
  onBack,
  left = onBack && {onPress: onBack},
  right,
  ground = editionGround,
  children,
}: ScreenProps) => {
  const page = useRef<View>(null);
  const navigation = useContext(NavigationContext);
  const isShown = useShown(navigation);
  // The first pages of the tabs have other things in the place of a title.
  // Toasts lie in the line of the title also where there is none; a start page that lies has its fields there.
  const isStart = !navigation?.getParent();
  const isLying = useLying();
  const isTitled = title !== undefined || !navigation?.getParent();
  const [isFirst] = useState(() => !navigation?.getState()?.index);
  const hasWords = !!right && 'text' in right && !!right.text;
  const toastPlace = !isTitled ? (isFirst ? 'low' : 'bottom') : hasWords ? 'besideWords' : 'title';
  useEffect(() => {
    if (isShown) forgetTouch();
  }, [isShown]);
  useEffect(() => {
    if (isShown) placeToasts(toastPlace);
  }, [isShown, toastPlace]);
  useEffect(() => {
    if (isShown) assistance.opened(page.current, [name, appIdentity.name].filter(Boolean).join(' · '));
  }, [isShown, name]);
  return (
    <View ref={page} style={styles.page}>
      {ground && <Picture name={ground} width="100%" height="100%" style={StyleSheet.absoluteFill} />}
      {title === undefined ? (
        <View style={{height: size.statusBar + (isStart && isLying ? size.titleBar : 0)}}>
          {assistance.beginsAtHeading && !!name && (
            <Text role="heading" color="barText" style={styles.unseen}>
              {name}
            </Text>
          )}
        </View>
      ) : (
        <Nav navs={{Left: left, Center: {text: title, onPress: onTitle}, Right: right}} />
      )}
      <Uncovered style={styles.body}>{children}</Uncovered>
    </View>
  );
};

const styles = StyleSheet.create({
  page: {flex: 1, backgroundColor: colors.wall, overflow: 'hidden'},
  body: {flex: 1},
  // For screen readers alone, which leave out what takes no room at all.
  unseen: {position: 'absolute', width: 1, height: 1, overflow: 'hidden', opacity: 0.01},
});
