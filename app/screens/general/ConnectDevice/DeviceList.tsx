/*
 * Connects the stored networks to a paged list. Stored rows are pushed into the list through its
 * ref whenever they change, while refreshing and paging only start actions whose results come back
 * through the store. The end of the list asks for `page + 1`, and a rejection is told to the list
 * by `loadedFail`.
 */
import {useEffect, useRef} from 'react';
import {type Actions, connectComponent} from '../../../cloud/actions';
import type {RootState} from '../../../store/rootReducer';
import {DeviceRow, type ListedNetwork} from './DeviceRow';
import {PageList, type PageListHandle} from './PageList';

/**
 * `num` is the total that the stored rows are measured against: 20 rows of 45 leave `allLoaded`
 * false.
 */
const mapStateToProps = ({device, deviceUI}: RootState) => ({
  data: device.ndata as readonly ListedNetwork[],
  num: device.devicesCount,
  pullRefreshPending: deviceUI.pullRefreshPending,
  perpage: deviceUI.perpage,
  page: deviceUI.page,
});

export interface DeviceListProps extends ReturnType<typeof mapStateToProps> {
  actions: Actions;
  navigation: {navigate: (route: 'Device', parameters: {id?: number; data: ListedNetwork}) => void};
}

/** Lets animations and touches end first. Returns how to call it off. */
const whenIdle = (work: () => void) => {
  // The function returned serves as the cleanup of the effects below, so work still waiting is
  // dropped when the list goes.
  const waiting = requestIdleCallback(work);
  return () => cancelIdleCallback(waiting);
};

/** The mesh networks of the account, a page at a time. */
const Networks = ({actions, navigation, data, num, pullRefreshPending, perpage, page}: DeviceListProps) => {
  const list = useRef<PageListHandle<ListedNetwork>>(null);
  const refresh = () => whenIdle(() => actions.updateDevices({}));

  // What is stored shows at once, also when the refresh fails.
  useEffect(() => whenIdle(() => list.current?.setData(data, {allLoaded: data.length >= num})), [data, num]);
  // Asks for fresh data once after the first drawing, as `actions` is the only dependency.
  useEffect(() => whenIdle(() => actions.updateDevices({})), [actions]);

  return (
    <PageList
      ref={list}
      onRefresh={refresh}
      refreshing={pullRefreshPending}
      onEndReached={() => actions.getDevices({perpage, page: page + 1, rejected: () => list.current?.loadedFail()})}
      renderItem={({item}) => (
        <DeviceRow
          data={item}
          onPress={(network) => navigation.navigate('Device', {id: network.id, data: network})}
          footer={`状态: ${item.status ?? ''}`}
        />
      )}
    />
  );
};

export const DeviceList = connectComponent({LayoutComponent: Networks, mapStateToProps});
