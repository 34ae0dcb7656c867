import {createContext, type ReactNode, useContext} from 'react';
import {ScrollView, StyleSheet, useWindowDimensions, View} from 'react-native';
import {margin, size, space} from '../theme';
import {useLargeType} from './Text';

/** Less than this is a phone that lies on its side; a tablet has more. */
const LOW = 500;

export const useLying = (): boolean => {
  const {width, height} = useWindowDimensions();
  return width > height && height < LOW;
};

/** Height of what the page has drawn over the upper end of the side, where the phone lies. */
export const OverSide = createContext(0);

/** of the width, beside the list */
export const SIDE = `${100 / 2.4}%` as const;

interface ListFrameProps {
  /** what finds something in the list, or counts it */
  head?: ReactNode;
  /** what can be done with the list */
  foot?: ReactNode;
  /** The page lies under the floating tab bar; the list makes room for it by itself. */
  underTabBar?: boolean;
  /** the list, which scrolls by itself */
  children: ReactNode;
}

/**
 * Head and foot stand above and below the list, and beside it where the phone lies: the list would have no room left. A turn
 * of the phone keeps the list as it is.
 */
export const ListFrame = ({head, foot, underTabBar, children}: ListFrameProps) => {
  const isLying = useLying();
  const isLarge = useLargeType();
  const marginTop = useContext(OverSide);
  const hasSide = isLying && (!!head || marginTop > 0);
  const beside = (
    <ScrollView
      keyboardShouldPersistTaps="handled"
      style={isLying ? [styles.beside, {marginTop}] : [styles.below, isLarge && styles.halfOfIt]}
      contentContainerStyle={[styles.foot, isLying && underTabBar && styles.underTabBar]}
    >
      {isLying && !!head && <View style={styles.head}>{head}</View>}
      {foot}
    </ScrollView>
  );
  return (
    <View style={[styles.all, isLying && styles.lying]}>
      {hasSide ? beside : head}
      <View style={[styles.list, hasSide && !marginTop && styles.besideHead]}>{children}</View>
      {!!foot && !hasSide && beside}
    </View>
  );
};

const styles = StyleSheet.create({
  all: {flex: 1, minHeight: 0},
  lying: {flexDirection: 'row'},
  list: {flex: 1.4, minWidth: 0, minHeight: 0},
  besideHead: {paddingTop: margin.page},
  below: {flexGrow: 0},
  // Several large buttons would leave no list.
  halfOfIt: {maxHeight: '55%'},
  beside: {flex: 1},
  // At the top, however far the foot is below it.
  head: {marginBottom: 'auto', paddingBottom: space.s},
  foot: {flexGrow: 1, justifyContent: 'flex-end'},
  underTabBar: {paddingBottom: size.tabBarRoom},
});
