import {useMemo} from 'react';
import {useSelector} from 'react-redux';
import type {MeshNode} from '../../../common/records';
import {t} from '../../../configs/t';
import {List} from '../../../shell/widgets';
import type {RootState} from '../../../store/rootReducer';
import {DeviceRow, type RowActions} from './DeviceRow';
import {stateOf} from './deviceList';

export interface DeviceListProps extends RowActions {
  devices: readonly MeshNode[];
  /** of the mesh, whatever is searched for */
  count: number;
  search: string;
  onClear(): void;
  onClaim(): void;
  /** MACs; absent while none can be ticked */
  ticked?: ReadonlySet<string>;
  isCloudCtrl: boolean;
  /** The server has devices that never came here. */
  isUnread: boolean;
  refreshing: boolean;
  onRefresh?: () => void;
}

const keyOf = ({m}: MeshNode) => m;

export const DeviceList = (props: DeviceListProps) => {
  const {devices, count, search, onClear, onClaim, ticked, isCloudCtrl, ...rest} = props;
  const {isUnread, refreshing, onRefresh, ...rowActions} = rest;
  const meshOnline = useSelector(({device}: RootState) => (isCloudCtrl ? device.meshOnline : undefined));
  const online = useMemo(() => new Map(meshOnline?.map((entry) => [entry.macAddress, entry])), [meshOnline]);
  return (
    <List
      rows
      underTabBar={!ticked}
      items={devices}
      keyOf={keyOf}
      draw={(node) => (
        <DeviceRow
          {...rowActions}
          node={node}
          state={isCloudCtrl ? stateOf(node, online.get(node.m)) : undefined}
          isTicked={ticked?.has(node.m)}
        />
      )}
      refreshing={refreshing}
      onRefresh={onRefresh}
      loading={isUnread ? t('FetchingDataFromServer') : undefined}
      failed={
        isUnread && !refreshing && onRefresh
          ? {title: t('NetworkLinkError'), button: {label: t('Refresh'), onPress: onRefresh}}
          : undefined
      }
      empty={
        count
          ? {title: `${t('Device')}: 0`, text: search, button: {label: t('Clear'), onPress: onClear}}
          : {picture: 'man-add-light', button: {label: t('ClaimDevice'), onPress: onClaim}}
      }
    />
  );
};
