import {type ReactElement, useRef, useState} from 'react';
import {FlatList, type FlatListProps, StyleSheet, type ViewStyle} from 'react-native';
import {t} from '../../configs/t';
import {RefreshControl} from '../../platform/refreshControl';
import {margin, size} from '../theme';
import {RowFrame} from './Card';
import {Loading, Message, type MessageProps} from './Message';

export interface ListProps<T>
  extends Pick<
    FlatListProps<T>,
    'ListHeaderComponent' | 'ListFooterComponent' | 'onEndReached' | 'extraData' | 'tabIndex'
  > {
  items: readonly T[];
  keyOf: (item: T, index: number) => string;
  draw: (item: T, index: number) => ReactElement;
  /** Nothing is stored yet and the answer is on its way: what is being fetched. */
  loading?: string;
  /** It could not be had: what to do about it. */
  failed?: MessageProps;
  /** Really nothing there: the next step. */
  empty: MessageProps;
  /** rows of one kind share one card; without it each item is a card of its own */
  rows?: boolean;
  /** where all rows are equally high: then a long list can be flung to any place at once */
  rowHeight?: number;
  /** Gets the items that can be seen, whenever they are others. */
  onSeen?: (items: readonly T[]) => void;
  refreshing?: boolean;
  onRefresh?: () => void;
  /** The page has a button for that; else keyboards get one here. */
  hasRefreshButton?: boolean;
  /** lies under the floating tab bar, so its end must come out above it */
  underTabBar?: boolean;
}

/** As many as a phone shows. */
const FIRST_ROWS = 8;

/** What is there stays there, and every row in its place, whatever is loading or has failed meanwhile. */
export const List = <T,>(props: ListProps<T>) => {
  const {items, keyOf, draw, loading, failed, empty, rows, refreshing = false, onRefresh, underTabBar, ...rest} = props;
  const {rowHeight: length, hasRefreshButton, onSeen, ...more} = rest;
  const seen = useRef(onSeen);
  seen.current = onSeen;
  // The list takes no other one later.
  const [tellSeen] = useState(() => ({viewableItems}: {viewableItems: {item: T}[]}) => {
    seen.current?.(viewableItems.map(({item}) => item));
  });
  if (!items.length) {
    const pull = {onRefresh, refreshing};
    if (failed) return <Message picture="no-answer" {...pull} {...failed} />;
    return loading === undefined ? <Message {...pull} {...empty} /> : <Loading text={loading} />;
  }
  return (
    <FlatList
      data={items}
      keyExtractor={keyOf}
      renderItem={({item, index}) =>
        rows ? (
          <RowFrame first={index === 0} last={index === items.length - 1} height={length}>
            {draw(item, index)}
          </RowFrame>
        ) : (
          draw(item, index)
        )
      }
      refreshControl={
        onRefresh && <RefreshControl title={hasRefreshButton ? undefined : t('Refresh')} {...{refreshing, onRefresh}} />
      }
      keyboardShouldPersistTaps="handled"
      // One screen above and one below: more of them cost more than they save.
      windowSize={3}
      initialNumToRender={FIRST_ROWS}
      maxToRenderPerBatch={FIRST_ROWS}
      getItemLayout={length ? (_, index) => ({length, offset: length * index, index}) : undefined}
      onViewableItemsChanged={onSeen && tellSeen}
      style={underTabBar && styles.aboveTabBar}
      contentContainerStyle={[styles.inside, !rows && styles.cards, underTabBar && styles.underTabBar]}
      {...more}
    />
  );
};

const styles = StyleSheet.create({
  inside: {paddingHorizontal: margin.page, paddingBottom: margin.page},
  cards: {gap: margin.between},
  underTabBar: {paddingBottom: size.tabBarRoom},
  // To there a browser scrolls what the keyboard comes to.
  aboveTabBar: {scrollPaddingBottom: size.tabBarRoom} as ViewStyle,
});
