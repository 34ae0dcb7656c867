/*
 * Shows rows in a platform list and keeps beside them a status that says how far paging has come.
 * The owner supplies pages through the handle: setData brings rows, loadedFail reports a page that
 * did not come. When the end is reached in status 'loaded', the status turns to 'waiting' and
 * onEndReached is called; until the owner answers, reaching the end again asks for nothing. The
 * status also decides, through footerFor, what stands below the rows.
 */
import {type ReactElement, type Ref, useImperativeHandle, useState} from 'react';
import {FlatList, type ListRenderItem, type StyleProp, StyleSheet, View, type ViewStyle} from 'react-native';
import {t} from '../../../configs/t';
import {RefreshControl} from '../../../platform/refreshControl';
import {colors, space} from '../../../shell/theme';
import {Icon, MovingBar, Press, Text} from '../../../shell/widgets';
import {OverlayButton} from './OverlayButton';
import {type Footer, fixedLayout, footerFor, type PaginationStatus} from './paging';

export interface PageListHandle<T> {
  /** Without options the paging stays where it is. */
  setData: (data: readonly T[], options?: {allLoaded?: boolean}) => void;
  loadedFail: () => void;
  getData: () => readonly T[];
  getExterData: () => readonly T[] | undefined;
  getAllData: () => readonly T[];
  setDebug: (on: boolean) => void;
  setvirtualized: (on: boolean) => void;
}

interface PageListProps<T> {
  ref?: Ref<PageListHandle<T>>;
  /**
   * Like allLoaded, this counts at the first render alone; later rows have to come through setData
   * of the handle.
   */
  data?: readonly T[];
  allLoaded?: boolean;
  /**
   * Rows are keyed by their index, so state held inside a row stays with the place and not with
   * the item when the data change.
   */
  renderItem: ListRenderItem<T>;
  onEndReached?: () => void;
  /**
   * Where given, the list can be pulled down to refresh and also gets the round button above it.
   */
  onRefresh?: () => void;
  refreshing?: boolean;
  /**
   * Governs the paging footers alone: with false none is shown, but reaching the end still calls
   * onEndReached.
   */
  isLoadMore?: boolean;
  footer?: ReactElement;
  paginationWaitingView?: () => ReactElement;
  paginationAllLoadedView?: () => ReactElement;
  paginationLoadedFailView?: () => ReactElement;
  isItemSeparator?: boolean;
  /**
   * Wins over isItemSeparator, so it is drawn even where that is false.
   */
  itemSeparator?: ReactElement;
  isEmpty?: boolean;
  emptyView?: ReactElement;
  extraData?: readonly T[];
  header?: ReactElement;
  horizontal?: boolean;
  /**
   * Rows must then be 72 points high, or 200 wide in a horizontal list, after a header of 30 or
   * 100. The horizontal row with index 3 is expected at 200 * 3 + 100 = 700.
   */
  fixedHeight?: boolean;
  numColumns?: number;
  columnWrapperStyle?: StyleProp<ViewStyle>;
  onEndReachedThreshold?: number;
  initialNumToRender?: number;
  style?: StyleProp<ViewStyle>;
  containerStyle?: StyleProp<ViewStyle>;
}

const Note = ({text}: {text: string}) => (
  <Text kind="small" color="barSoft" align="center" style={styles.note}>
    {text}
  </Text>
);

/** Its owner hands over one page after the other; the list tells when the next one is wanted. */
export const PageList = <T,>(props: PageListProps<T>) => {
  const {extraData, onEndReached, onRefresh, isLoadMore = true, horizontal = false, fixedHeight = false} = props;
  const {isItemSeparator = true, numColumns = 1, onEndReachedThreshold = 0.1, initialNumToRender = 20} = props;
  const [data, setData] = useState<readonly T[]>(props.data ?? []);
  const [status, setStatus] = useState<PaginationStatus>(props.allLoaded ? 'allLoaded' : 'firstLoad');
  const [debug, setDebug] = useState(false);
  const [virtualized, setvirtualized] = useState(true);
  const all = extraData ? [...data, ...extraData] : data;

  useImperativeHandle(
    props.ref,
    () => ({
      setData: (next, options) => {
        setData(next);
        // Any options object ends the waiting: {} gives 'loaded', so the end may ask again, while
        // {allLoaded: true} stops the asking.
        if (options) setStatus(options.allLoaded === true ? 'allLoaded' : 'loaded');
      },
      loadedFail: () => setStatus('loadFail'),
      // Gives the rows of the last render; right after setData the old ones still come back.
      getData: () => data,
      getExterData: () => extraData,
      getAllData: () => all,
      setDebug,
      setvirtualized,
    }),
    [data, extraData, all],
  );

  const wantNext = (from: PaginationStatus) => {
    // In 'firstLoad' the end of the list asks for nothing, because it passes 'loaded' here. The
    // owner therefore brings the first page unasked, with options, to set the paging going.
    if (status !== from) return;
    setStatus('waiting');
    onEndReached?.();
  };

  const footers: Record<Footer, () => ReactElement> = {
    waiting:
      props.paginationWaitingView ??
      (() => (
        <View style={styles.waiting}>
          <MovingBar />
          <Note text="正在加载..." />
        </View>
      )),
    allLoaded: props.paginationAllLoadedView ?? (() => <Note text="已经到底了" />),
    // The press wraps a custom view too, so that view needs no handler of its own to try again.
    loadFail: () => (
      <Press label="加载失败,点击重新加载" onPress={() => wantNext('loadFail')}>
        {props.paginationLoadedFailView?.() ?? <Note text="加载失败,点击重新加载" />}
      </Press>
    ),
  };
  // Counts the paged rows without extraData: while the first page is awaited and data is empty, no
  // waiting footer appears even if extra rows are shown.
  const footer = footerFor(status, isLoadMore, data.length);

  return (
    <View style={[styles.fill, props.style, props.containerStyle]}>
      <FlatList
        // The platform's list takes neither of the two while it stands.
        key={`${horizontal}${fixedHeight}`}
        data={all}
        renderItem={props.renderItem}
        keyExtractor={(_, index) => String(index)}
        ListHeaderComponent={props.header}
        ListFooterComponent={props.footer ?? (footer && footers[footer]())}
        ListEmptyComponent={props.emptyView ?? (props.isEmpty ? <Note text="没有任何数据" /> : undefined)}
        ItemSeparatorComponent={
          props.itemSeparator
            ? () => props.itemSeparator
            : isItemSeparator
              ? () => <View style={styles.line} />
              : undefined
        }
        getItemLayout={fixedHeight ? (_, index) => fixedLayout(index, horizontal) : undefined}
        refreshControl={onRefresh && <RefreshControl refreshing={props.refreshing ?? false} onRefresh={onRefresh} />}
        onEndReached={() => wantNext('loaded')}
        contentContainerStyle={props.style}
        columnWrapperStyle={numColumns > 1 ? props.columnWrapperStyle : undefined}
        disableVirtualization={virtualized}
        keyboardShouldPersistTaps="always"
        keyboardDismissMode="on-drag"
        {...{horizontal, numColumns, debug, onEndReachedThreshold, initialNumToRender}}
      />
      {onRefresh && (
        <OverlayButton label={t('Refresh')} onPress={onRefresh} position={styles.refresh}>
          <Icon name="refresh" color="actionText" />
        </OverlayButton>
      )}
    </View>
  );
};

const styles = StyleSheet.create({
  fill: {flex: 1},
  note: {padding: space.m},
  waiting: {alignItems: 'center', paddingTop: space.m},
  line: {height: StyleSheet.hairlineWidth, backgroundColor: colors.line},
  refresh: {
    right: 10,
    bottom: 15,
    width: 50,
    height: 50,
    borderRadius: 25,
    borderWidth: 3,
    borderColor: colors.white,
    backgroundColor: colors.action,
    alignItems: 'center',
    justifyContent: 'center',
  },
});
