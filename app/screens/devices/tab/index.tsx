// The device tab: the networks of the user, the devices of the current one, and the ways to claim further ones.

import {useDeferredValue, useEffect, useMemo, useRef, useState} from 'react';
import {shallowEqual, useSelector, useStore} from 'react-redux';
import {useActions} from '../../../cloud/actions';
import {networkKey} from '../../../common/networkKey';
import {withNamePart} from '../../../common/nodeFilters';
import {config} from '../../../configs/config';
import {t} from '../../../configs/t';
import {NoNetwork} from '../../../shell/lostNetworks';
import {useNoAnswer} from '../../../shell/noAnswer';
import {StaleNotice} from '../../../shell/StaleNotice';
import {ListFrame, Loading, Message, OpenBlueTooth, Screen} from '../../../shell/widgets';
import {validMeshes} from '../../../store/device/meshes';
import {leavingIn} from '../../../store/device/removals';
import {isBeingRead, isKnown, openNetwork} from '../../../store/openNetwork';
import type {RootState} from '../../../store/rootReducer';
import {viewOf} from '../../../store/view';
import {eventEmitter} from '../../../utils/eventEmitter';
import {say} from '../../../utils/say';
import {useNetworks} from '../../networks';
import {LightProfileDialog, type LightProfileDialogHandle} from '../../nodes';
import {createTab, type TabDialog} from './createTab';
import {DeviceHead} from './DeviceHead';
import {DeviceList} from './DeviceList';
import {devicesOf} from './deviceList';
import {NetworksBar} from './NetworksBar';
import {SelectionBar} from './SelectionBar';
import {TabDialogs, type TabDialogsProps} from './TabDialogs';
import {useSelection} from './useSelection';

/**
 * Gives a new object on each run, so `shallowEqual` at its use is what spares the tab a redraw at
 * every store change. A field that was a fresh array or object each time would defeat that.
 */
const tabState = (state: RootState) => {
  const {device, nodesFetched, isCloudLogin, isCloudCtrl} = viewOf(state);
  const open = openNetwork(state);
  // `isFetching` can hold only with a cloud login, so local use never waits for a server.
  // `isConnecting` needs local control, at least one fetched node and no link: with no nodes there
  // is nothing to connect to.
  return {
    ...open,
    isCloudLogin,
    isCloudCtrl,
    ndata: device.ndata,
    removals: device.removals,
    isFetching: isCloudLogin && !device.gotDataFromServer,
    isReading: !!open.mesh && isBeingRead(state, open.mesh),
    isConnecting: !isCloudCtrl && nodesFetched.length > 0 && !device.connected,
    isBluetoothOn: device.bluetoothEnabled,
  };
};

/**
 * `addListener` hands back the function that ends the listening, which the tab calls when it is
 * taken down.
 */
export interface DeviceTabProps {
  navigation: TabDialogsProps['navigation'] & {
    addListener(event: 'focus', handler: () => void): () => void;
    isFocused(): boolean;
  };
}

/**
 * Joins the store, the selection and the actions of the tab. The hooks all stand above the early
 * returns, since React needs the same hooks in the same order at each drawing.
 */
export const LayoutComponent = ({navigation}: DeviceTabProps) => {
  const actions = useActions();
  const {getState} = useStore<RootState>();
  const {mesh, knowledge, ndata, removals, isCloudLogin, isCloudCtrl, ...state} = useSelector(tabState, shallowEqual);
  const [dialog, open] = useState<TabDialog>();
  const [search, setSearch] = useState('');
  const networks = useNetworks();
  // Keyed by network, so ticks end when another one opens. `macs` is undefined while nobody is
  // selecting, and an empty set when selecting has begun with nothing ticked yet.
  const {macs, ...selection} = useSelection(mesh && networkKey(mesh));
  const profileDialog = useRef<LightProfileDialogHandle>(null);
  // `createTab` runs once and would go on seeing the `dialog` of the first drawing. The ref is set
  // anew at each drawing, so `showProfile` can ask for the present state.
  const isDialogOpen = useRef(false);
  isDialogOpen.current = !!dialog;
  // Made in a state initializer so that it stays the same object for the life of the screen. The
  // listeners below rely on that, and what changes later must reach it through `getState` or a
  // ref.
  const [tab] = useState(() =>
    createTab({
      getState,
      actions,
      navigation,
      open,
      search: setSearch,
      // The request comes after asynchronous work, when the user may have left the tab or opened a
      // dialog. It is dropped then, rather than shown over something else.
      showProfile(request) {
        if (navigation.isFocused() && !isDialogOpen.current) profileDialog.current?.show(request);
      },
    }),
  );

  // As `tab` never changes, this subscribes once for each `navigation`. A return to the tab closes
  // only a dialog of the kind `gateway`; another one stays open.
  useEffect(() => {
    eventEmitter.on('QrCodeDevicesFilter', tab.takeSearchCode);
    eventEmitter.on('QrCodeDeviceClaim', tab.takeClaimCode);
    eventEmitter.on('DeviceClaimedOneGateway', tab.offerGatewaySetting);
    // Back from the settings of a gateway, nobody needs the link to it any more.
    const endFocus = navigation.addListener('focus', () =>
      open((before) => (before?.kind === 'gateway' ? undefined : before)),
    );
    // `off` has to be given the very functions that `on` was given, or the handlers would outlive
    // the screen.
    return () => {
      eventEmitter.off('QrCodeDevicesFilter', tab.takeSearchCode);
      eventEmitter.off('QrCodeDeviceClaim', tab.takeClaimCode);
      eventEmitter.off('DeviceClaimedOneGateway', tab.offerGatewaySetting);
      endFocus();
    };
  }, [navigation, tab]);

  // What was begun in a network that another phone has deleted is not meant for the one that opens in its place.
  const network = mesh && networkKey(mesh);
  // biome-ignore lint/correctness/useExhaustiveDependencies: with each other network
  useEffect(() => open(undefined), [network]);

  // Depends on `removals` too: a device can begin to leave, or be kept after all, while the mesh
  // itself stays the same object.
  const leaving = useMemo(() => leavingIn(mesh, removals), [mesh, removals]);
  // The rest of the device state is read through `getState` at the moment of computing, and does
  // not by itself cause a new list.
  const meshs = useMemo(
    () => validMeshes(ndata, {...getState().device, isCloudLogin}),
    [ndata, isCloudLogin, getState],
  );
  // The memo keeps the array the same between drawings, and the effect below runs on its identity.
  const devices = useMemo(() => devicesOf(mesh), [mesh]);
  // Unticks devices that are no longer listed. It depends on `selection.follow` and not on
  // `selection`, which is a new object at each drawing.
  useEffect(() => selection.follow(devices), [selection.follow, devices]);
  const noAnswer = useNoAnswer(networks.refresh);
  // The search field shows `search` at once, while the list filters by this later value, so typing
  // stays quick in a long list.
  const part = useDeferredValue(search.trim());
  const found = useMemo(() => withNamePart(devices, part), [devices, part]);

  // Comes before the other screens, so Bluetooth that is off hides the tab under cloud control as
  // well.
  if (!state.isBluetoothOn) {
    return (
      <Screen name={t('Device')}>
        <OpenBlueTooth />
      </Screen>
    );
  }
  // Only while there is no mesh to show. With one at hand the tab stays, and reading is told in
  // its head instead.
  if (!mesh && knowledge === 'coming') {
    return (
      <Screen name={t('Device')}>
        <Loading text={t('FetchingDataFromServer')} />
      </Screen>
    );
  }

  // Comparing counts is enough because ticks come from `devices` and `follow` drops those that go.
  // With 3 devices, 3 ticks give true; while nobody is selecting, `macs` is undefined and this is
  // false.
  const areAllTicked = macs?.size === devices.length;
  // Takes all devices and not just those found, hence the search is cleared to show what has been
  // ticked. A second press leaves an empty selection but does not end selecting.
  const tickAll = () => {
    selection.set(areAllTicked ? [] : devices);
    setSearch('');
  };
  // Selecting ends first, so no ticks stay behind the dialog for the new network.
  const addNetwork = () => {
    selection.end();
    networks.showModalCreateMeshName();
  };
  // Until the new network is there, devices would join the one before it.
  const claim = () => (networks.isMaking ? say('Adding') : tab.showModalMeshClaim());
  const isReading = state.isFetching || state.isReading;
  // One text at a time: making a network goes before reading, and the head falls back to
  // `Connecting` only when neither is under way.
  const busy = networks.isMaking ? t('Waiting') : isReading ? t('FetchingDataFromServer') : undefined;
  return (
    <Screen name={t('Device')}>
      <ListFrame
        underTabBar
        head={
          mesh || meshs.length ? (
            <>
              {!!meshs.length && (
                <NetworksBar
                  mesh={mesh}
                  meshs={meshs}
                  isCloudLogin={isCloudLogin}
                  onSwitch={networks.selectMeshNetwork}
                  onLock={networks.switchNoEditable}
                  onAdd={addNetwork}
                  onDelete={networks.deleteMesh}
                  onRename={networks.showModalEditMeshName}
                />
              )}
              {mesh && (
                <DeviceHead
                  count={isKnown(knowledge) ? devices.length : undefined}
                  busy={busy ?? (state.isConnecting ? t('Connecting') : undefined)}
                  isRemoving={leaving.size > 0}
                  search={search}
                  onSearch={setSearch}
                  onScan={tab.filterToQrCode}
                  onClaim={claim}
                  isSelecting={!!macs}
                  onSelect={selection.toggle}
                />
              )}
            </>
          ) : undefined
        }
        foot={
          mesh && macs ? (
            <SelectionBar
              areAllTicked={areAllTicked}
              onTickAll={tickAll}
              onDelete={() => tab.askToRemove(devices.filter(({m}) => macs.has(m)))}
            />
          ) : (
            mesh &&
            isCloudLogin &&
            isKnown(knowledge) && (
              <StaleNotice
                hasFailed={knowledge === 'old' && !isReading}
                underTabBar
                onRefresh={networks.refresh}
                isLoading={isReading}
              />
            )
          )
        }
      >
        {mesh ? (
          <DeviceList
            devices={found}
            count={devices.length}
            search={part}
            onClear={() => setSearch('')}
            onClaim={claim}
            ticked={macs}
            leaving={leaving}
            isCloudCtrl={isCloudCtrl}
            isFetching={state.isFetching}
            knowledge={knowledge}
            refreshing={isReading}
            onRefresh={isCloudLogin ? networks.refresh : undefined}
            open={tab.toDeviceInfo}
            blink={tab.blink}
            explain={tab.dotHelp}
            editProfile={tab.showEditProfileModal}
            remove={tab.removeOne}
            tick={selection.tick}
          />
        ) : config.ipfsBackend ? (
          // The home is the only network, and its lamps hang on gateways.
          <Message
            picture="device-gateway"
            button={{label: t('Gateway'), onPress: () => navigation.navigate('CrenviaGateways')}}
          />
        ) : knowledge === 'unread' ? (
          <Message picture="no-answer" {...noAnswer} />
        ) : (
          <NoNetwork
            picture="man-add-mesh"
            button={{label: t('AddMesh'), onPress: addNetwork, busy: networks.isMaking}}
          />
        )}
      </ListFrame>
      <TabDialogs {...{dialog, tab, navigation}} onClose={() => open(undefined)} />
      {networks.dialog}
      <LightProfileDialog ref={profileDialog} />
    </Screen>
  );
};
