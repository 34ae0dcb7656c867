// Single lights: found, switched, dimmed, and made to show themselves. A press on a row opens all that can be set.

import {type Ref, useEffect, useRef, useState} from 'react';
import {shallowEqual, useSelector, useStore} from 'react-redux';
import {useActions} from '../../../cloud/actions';
import type {LightState} from '../../../common/lightState';
import {isUnread} from '../../../common/meshQueries';
import type {MeshNode} from '../../../common/records';
import {t} from '../../../configs/t';
import {useAskingLamps} from '../../../shell/useLamps';
import {ActivityIndicatorModal} from '../../../shell/widgets';
import {cloudFlags} from '../../../store/cloudFlags';
import {currentMesh} from '../../../store/device/meshes';
import type {RootState} from '../../../store/rootReducer';
import {macOfDeviceCode} from '../../../utils/bluetoothNames';
import {eventEmitter} from '../../../utils/eventEmitter';
import {say} from '../../../utils/say';
import {queueOf} from '../shared/queue';
import {type TabPageHandle, useTabPage} from '../shared/tabPage';
import {useDrawnWhenShown} from '../shared/useDrawnWhenShown';
import {useNewRecords} from '../shared/useNewRecords';
import {createWishes} from '../shared/wishes';
import {filterRequest} from './filterRequest';
import {LightDialog} from './LightDialog';
import {LightsView} from './LightsView';
import {createLightControl} from './lightControl';
import {NodesFilterDialog, type NodesFilterDialogHandle} from './NodesFilterDialog';
import {PropertiesDialog} from './PropertiesDialog';
import type {LightsContext} from './tellLight';
import {useLightList} from './useLightList';

interface LightsPageProps {
  navigation: {navigate(route: string, parameters?: object): void};
  /** false while the home shows another of its pages */
  isShown?: boolean;
  ref?: Ref<TabPageHandle>;
}

/** under which the code reader hands its result back */
const SCANNED = 'QrCodeNodesFilter';

/**
 * List, query and paging come from `useLightList`, while commands go through one control kept for
 * the life of the page. The page itself only holds which dialog is open and whether an earlier
 * command is being waited for.
 */
export const LightsPage = ({navigation, isShown = true, ref}: LightsPageProps) => {
  const actions = useActions();
  const store = useStore<RootState>();
  const {getState} = store;
  // Compared by content, so a newly made object with the same flags does not redraw the page.
  const {isCloudLogin, isCloudCtrl} = useSelector(cloudFlags, shallowEqual);
  const connected = useSelector(({device}: RootState) => device.connected);
  const hasMesh = useSelector(({device}: RootState) => !!currentMesh(device)?.sn);
  const isNetworkUnread = useSelector(({device}: RootState) => isUnread(currentMesh(device)));
  const {list, find, query, refresh, ...shown} = useLightList(actions, isCloudCtrl, isShown);
  // Only the MAC is kept and the record is looked up at each render, so the open dialog follows
  // changes to its light. `propertiesOf` instead keeps the record as it was when its dialog was
  // asked for.
  const [openMac, setOpenMac] = useState<string>();
  const [propertiesOf, setPropertiesOf] = useState<MeshNode>();
  const [isWaiting, setWaiting] = useState(false);
  const filterDialog = useRef<NodesFilterDialogHandle>(null);

  // The control below is made once, but `find` may be another function at each render. Through
  // this ref the control looks lights up with the latest one; without it, it would stay with that
  // of the first render.
  const finder = useRef(find);
  finder.current = find;
  // The initializer gives one context and one control for as long as the page is mounted. Made
  // anew at each render, the wishes would lose track of commands that still wait or run.
  const [{context, control, open}] = useState(() => {
    const context: LightsContext = {
      getState,
      actions,
      wishes: createWishes<LightState>(queueOf(store)),
      find: (mac) => finder.current(mac),
      mirror: (light) => list.mirror([light]),
    };
    const control = createLightControl(context);
    // `control.open` gives undefined for a light that is known to be offline over the cloud or is
    // no longer found. `openMac` is then cleared and no dialog appears.
    const open = async (light: MeshNode) => setOpenMac((await control.open(light, setWaiting))?.m);
    return {context, control, open};
  });
  // Goes to the list and to the dialog alike, so both work with the same wishes and the same
  // control.
  const row = {wishes: context.wishes, control, isCloudCtrl, connected};

  const {isAsking, askLamps} = useAskingLamps();
  useNewRecords(context.wishes);
  useTabPage(ref, list.reload);
  useEffect(() => {
    const takeCode = (code: string) => {
      // A code without a MAC in it is reported to the user and leaves the present search as it is.
      const mac = macOfDeviceCode(code);
      if (mac) list.search(mac);
      else say('InvalidQRCode');
    };
    eventEmitter.on(SCANNED, takeCode);
    void list.reload();
    return () => eventEmitter.off(SCANNED, takeCode);
  }, [list]);

  // Also undefined once `find` no longer knows the light: the dialog then goes, although `openMac`
  // still stands.
  const opened = openMac === undefined ? undefined : find(openMac);
  return useDrawnWhenShown(isShown, () => (
    <>
      <LightsView
        {...shown}
        {...row}
        hasMesh={hasMesh}
        isUnread={isNetworkUnread}
        isFiltered={!!(query.meshName || query.groupName || query.status)}
        onOpen={open}
        onSearch={list.search}
        onClear={list.clear}
        onFilter={() => filterDialog.current?.show(filterRequest(getState(), query, list.filter))}
        onScan={() => navigation.navigate('QRCodes', {returnResultName: SCANNED})}
        onEnd={list.next}
        isLoading={shown.isLoading || isAsking}
        onRefresh={() => {
          context.wishes.forgetFailures();
          // The two roads do not exclude each other: a phone that is logged in but does not
          // control over the cloud asks the lamps and refreshes from the server.
          if (!isCloudCtrl) askLamps();
          if (isCloudLogin) refresh();
        }}
        onClaim={() => navigation.navigate('TabNodes')}
      />
      <NodesFilterDialog ref={filterDialog} />
      <ActivityIndicatorModal visible={isWaiting} text={t('Waiting')} />
      {opened && (
        <LightDialog
          {...row}
          light={opened}
          onClose={(transitionMs) => {
            setOpenMac(undefined);
            // No transition time means there is nothing to keep. Otherwise `keep` sends what still
            // waits before it stores the configuration.
            if (transitionMs !== undefined) void control.keep(opened, transitionMs);
          }}
          onProperties={() => setPropertiesOf(opened)}
        />
      )}
      {propertiesOf && (
        <PropertiesDialog light={propertiesOf} context={context} onClose={() => setPropertiesOf(undefined)} />
      )}
    </>
  ));
};
