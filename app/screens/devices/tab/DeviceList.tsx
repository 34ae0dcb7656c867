import {useMemo} from 'react';
import {useWindowDimensions} from 'react-native';
import {useSelector} from 'react-redux';
import type {MeshNode} from '../../../common/records';
import {t} from '../../../configs/t';
import {useNoAnswer} from '../../../shell/noAnswer';
import {size} from '../../../shell/theme';
import {List, useLying, useTypeScale} from '../../../shell/widgets';
import {isKnown, type Knowledge} from '../../../store/openNetwork';
import type {RootState} from '../../../store/rootReducer';
import {DeviceRow, type RowActions} from './DeviceRow';
import {stateOf} from './deviceList';

interface DeviceListProps extends RowActions {
  devices: readonly MeshNode[];
  /** of the mesh, whatever is searched for */
  count: number;
  search: string;
  onClear(): void;
  onClaim(): void;
  /** MACs; absent while none can be ticked */
  ticked?: ReadonlySet<string>;
  /** MACs of those that are being removed */
  leaving: ReadonlySet<string>;
  isCloudCtrl: boolean;
  /** The server has yet to tell what the networks hold. */
  isFetching: boolean;
  /** what the phone knows of the mesh */
  knowledge: Knowledge;
  refreshing: boolean;
  onRefresh?: () => void;
}

const keyOf = ({m}: MeshNode) => m;

/** Below this width, and beside other things, a name may stand below the model, and rows are as high as they have to be. */
const ONE_LINE_WIDTH = 400;

export const DeviceList = (props: DeviceListProps) => {
  const {devices, count, search, onClear, onClaim, ticked, leaving, isCloudCtrl, isFetching, ...rest} = props;
  const {knowledge, refreshing, onRefresh, ...rowActions} = rest;
  const meshOnline = useSelector(({device}: RootState) => (isCloudCtrl ? device.meshOnline : undefined));
  // Until the server has told of them, nobody knows how they are.
  const isTold = !isFetching || !!meshOnline?.length;
  const online = useMemo(
    () => (isTold && meshOnline ? new Map(meshOnline.map((entry) => [entry.macAddress, entry])) : undefined),
    [meshOnline, isTold],
  );
  const isUnread = !isKnown(knowledge);
  const noAnswer = useNoAnswer(() => onRefresh?.());
  const {width} = useWindowDimensions();
  const isLying = useLying();
  const isOneLine = useTypeScale() <= 1 && width >= ONE_LINE_WIDTH && !isLying;
  return (
    <List
      rows
      rowHeight={isOneLine ? size.deviceRow : undefined}
      // The buttons of a selection stand between them, or beside the list.
      underTabBar={isLying || !ticked}
      items={devices}
      keyOf={keyOf}
      draw={(node) => (
        <DeviceRow
          {...rowActions}
          node={node}
          state={online && stateOf(node, online.get(node.m))}
          isTicked={ticked?.has(node.m)}
          isLeaving={leaving.has(node.m)}
          isOneLine={isOneLine}
        />
      )}
      refreshing={refreshing}
      onRefresh={onRefresh}
      loading={isUnread ? t('FetchingDataFromServer') : undefined}
      failed={isUnread && !refreshing ? noAnswer : undefined}
      empty={
        count
          ? {
              title: `${t('Device')}: 0`,
              text: search,
              button: ticked ? undefined : {label: t('Clear'), onPress: onClear},
            }
          : {picture: 'man-add-light', button: {label: t('ClaimDevice'), onPress: onClaim}}
      }
    />
  );
};
