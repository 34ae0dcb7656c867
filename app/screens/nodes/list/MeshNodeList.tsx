// The one list of mesh nodes: members of the mesh, or devices that a scan has found. Parents choose by props what it shows,
// and act on what is ticked through the instance that `refThis` gets.

import {useEffect, useLayoutEffect, useMemo, useRef, useState, useSyncExternalStore} from 'react';
import {FlatList, StyleSheet, useWindowDimensions, View} from 'react-native';
import {shallowEqual, useSelector, useStore} from 'react-redux';
import {useActions} from '../../../cloud/actions';
import {t} from '../../../configs/t';
import {RefreshControl} from '../../../platform/refreshControl';
import {margin, size, space} from '../../../shell/theme';
import {Loading, Message, Text, useLying, useTypeScale} from '../../../shell/widgets';
import type {RootState} from '../../../store/rootReducer';
import {viewOf} from '../../../store/view';
import {AttributeDialogs} from '../rows/AttributeDialogs';
import {NodeRow} from '../rows/NodeRow';
import {RenameDialog} from '../rows/RenameDialog';
import {useRowData} from '../rows/useRowData';
import {sourceOf, withName} from './context';
import {emptyFace, noMembersFace, obstacleOf, whyMissing} from './emptyFaces';
import {titleOf} from './headerTexts';
import {createNodeList} from './instance';
import {CheckAllBar, ListHeader} from './ListBars';
import type {MeshNodeListProps} from './props';
import type {ListedNode} from './types';
import {useHeldRows} from './useHeldRows';

/** Below this width, and beside other things, a name may take a second line, and rows are as high as they have to be. */
const ONE_LINE_WIDTH = 400;
const rowLayout = (_: unknown, index: number) => ({length: size.claimRow, offset: size.claimRow * index, index});

/** Whatever makes the list look at its ticks again. */
const inputsOf = (state: RootState) => {
  const {mesh, device} = viewOf(state);
  const {meshOta, fileVersion, otaRcvMasterProgress, otaRcvSlaveProgress} = device;
  return [mesh?.b_screen_groups, meshOta, fileVersion, otaRcvMasterProgress, otaRcvSlaveProgress];
};

export const MeshNodeList = (props: MeshNodeListProps) => {
  const actions = useActions();
  const {getState} = useStore<RootState>();
  const latest = useRef(props);
  latest.current = props;
  const [nodeList] = useState(() => {
    const made = createNodeList({getState, actions, props: () => latest.current});
    const {list} = made;
    props.setCfgCallback?.(list.config);
    props.setAdd2GroupCallback?.(list.add2Group);
    props.setDel4GroupCallback?.(list.del4Group);
    props.refThis?.(list);
    return made;
  });
  const {list, context, controls, follow, end} = nodeList;
  const own = useSyncExternalStore(context.own.subscribe, context.own.get);
  const run = useSyncExternalStore(context.run.subscribe, context.run.get);

  const {isClaimed, nodesInGroup, nameFilter, nodesFilter, navigation, pullToRefresh} = props;
  const source = useSelector((state: RootState) => sourceOf(viewOf(state), props));
  const nodes = useMemo(() => withName(source, nameFilter), [source, nameFilter]);
  const drawn = nodesFilter?.(nodes) ?? nodes;
  const {rows, isDone: hasGone} = useHeldRows(drawn, run.configing, own.refreshing || !own.display || !!nodesInGroup);

  // A device that has joined is done when the server knows it too.
  const isDone = (node: ListedNode) => hasGone(node) && run.macAddressProgress !== node.m;

  const inputs = useSelector(inputsOf, shallowEqual);
  const isFirst = useRef(true);
  // biome-ignore lint/correctness/useExhaustiveDependencies: it looks whenever one of them has changed
  useLayoutEffect(() => {
    if (!isFirst.current) follow();
    isFirst.current = false;
  }, [source, nameFilter, inputs]);

  useEffect(() => {
    if (!navigation) return undefined;
    const ends = [navigation.addListener('blur', list.deactive), navigation.addListener('focus', list.active)];
    return () => {
      for (const stop of ends) stop();
    };
  }, [navigation, list]);
  useEffect(() => end, [end]);

  // A scan that found nothing because something was off begins again when that is on.
  const obstacle = useSelector(() => (isClaimed ? undefined : obstacleOf(context)));
  const hadObstacle = useRef(obstacle);
  useEffect(() => {
    const isFree = hadObstacle.current && hadObstacle.current !== 'permission' && !obstacle;
    hadObstacle.current = obstacle;
    if (isFree) void list.refreshMeshNodes();
  }, [obstacle, list]);

  const {width} = useWindowDimensions();
  const isLying = useLying();
  const isOneLine = useTypeScale() <= 1 && width >= ONE_LINE_WIDTH && !isLying;
  const rowData = useRowData(nodeList, props, {own, run, isOneLine});
  const canRefreshMembers = useSelector(({device}: RootState) => !!device.meshModule?.needRefreshMeshNodesClaimed);
  const group = useSelector(() => context.group());

  // Whoever claims reads how that went, and nothing else.
  const isWorkedOn = (node: ListedNode) => run.configing || isDone(node) || run.failures.has(node.m);

  const refresh = () => void list.refreshMeshNodes();
  const hasLooked = useRef(false);
  hasLooked.current ||= own.refreshing;
  // An empty list of devices in reach says itself what to do.
  const canRefresh = !nodesInGroup && (isClaimed ? canRefreshMembers : !!rows.length);
  const isRefreshable = props.isHeaderRefreshable !== false && canRefresh;
  const hasOwnRefresh = !!props.noHeader && canRefresh;
  const canTick = !props.noCheckBox && !props.onPressRadio && !(nodesInGroup && group?.is_all_group);
  const hasCheckAll = canTick && (rows.length > 0 || hasOwnRefresh);
  const checkAll = hasCheckAll && (
    <CheckAllBar
      isTicked={list.isAllBoxChecked()}
      onTickAll={controls.onTickAll}
      onRefresh={hasOwnRefresh ? refresh : undefined}
      isBusy={run.configing}
      refreshing={!!props.topCheckAllBox && own.refreshing}
    />
  );

  function face() {
    if (isClaimed) return <Message {...noMembersFace(props)} onRefresh={pullToRefresh} />;
    if (own.refreshing && !obstacle) return <Loading text={t('FindingNearbyDeviceByBluetooth')} />;
    return <Message {...emptyFace(context, obstacle, refresh, hasLooked.current)} onRefresh={pullToRefresh} />;
  }

  return (
    <View style={[styles.list, styles.page]}>
      <RenameDialog nodeList={nodeList} inputs={own} />
      <AttributeDialogs nodeList={nodeList} inputs={own} />
      {props.topCheckAllBox && checkAll}
      {!props.noHeader && (
        <ListHeader title={titleOf(props)} count={drawn.length} onRefresh={isRefreshable ? refresh : undefined} />
      )}
      <View style={styles.list}>
        {own.display && !rows.length && face()}
        {own.display && !!rows.length && (
          <FlatList
            data={rows}
            keyExtractor={keyOf}
            renderItem={({item}) => <NodeRow {...rowData(item)} isDone={isDone(item)} />}
            // The reason of a failure may take several lines.
            getItemLayout={isOneLine && !run.failures.size ? rowLayout : undefined}
            initialNumToRender={10}
            maxToRenderPerBatch={8}
            windowSize={3}
            removeClippedSubviews
            keyboardShouldPersistTaps="handled"
            ListFooterComponent={isClaimed || own.refreshing || rows.some(isWorkedOn) ? undefined : <Missing />}
            refreshControl={pullToRefresh && <RefreshControl refreshing={false} onRefresh={pullToRefresh} />}
          />
        )}
      </View>
      {!props.topCheckAllBox && checkAll}
    </View>
  );
};

/** Below what was found, for whoever looks for more. */
const Missing = () => (
  <Text kind="small" color="barSoft" align="center" style={styles.missing}>
    {whyMissing().trim()}
  </Text>
);

const keyOf = ({m}: ListedNode) => m;

const styles = StyleSheet.create({
  list: {flex: 1, minHeight: 0},
  page: {paddingHorizontal: margin.page},
  missing: {padding: space.l},
});
