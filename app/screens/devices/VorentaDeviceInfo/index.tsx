// The page of one device: what it is, how it does, and the tools to maintain it.

import {useEffect, useRef, useState} from 'react';
import {ScrollView, StyleSheet, View} from 'react-native';
import {shallowEqual, useSelector, useStore} from 'react-redux';
import {useActions} from '../../../cloud/actions';
import type {DriverProfile} from '../../../common/driverProfile';
import {checkNodeIsLightString, getModelIdStringType} from '../../../common/nodeKinds';
import {isKnownOffline} from '../../../common/onlineQueries';
import {t} from '../../../configs/t';
import {margin, space} from '../../../shell/theme';
import {useHiddenTabBar} from '../../../shell/useHiddenTabBar';
import {BluetoothOff, IconButton, Menu, MovingBar, Screen} from '../../../shell/widgets';
import {leavingIn} from '../../../store/device/removals';
import type {RootState} from '../../../store/rootReducer';
import {viewOf} from '../../../store/view';
import {say} from '../../../utils/say';
import {findDevice, stranger} from './deviceOf';
import {createDeviceTools} from './deviceTools';
import {type Block, createReader, type Reading} from './readings';
import {addressRows, profileRows, telemetryRows, uplinkRows, versionRows} from './rows';
import {AtEdge, InfoLine, Section} from './Section';
import {type Tool, ToolDialogs, type ToolDialogsProps} from './ToolDialogs';

export interface DeviceInfoProps {
  /**
   * `addListener` gives back the function that removes the handler; the focus effect below returns
   * it as its cleanup.
   */
  navigation: ToolDialogsProps['navigation'] & {
    goBack(): void;
    addListener(event: 'focus', handler: () => void): () => void;
  };
  route: {params?: {deviceMac?: string; type?: string}};
}

const titles = {gateway: 'GatewayInfo', sensor: 'SensorInfo', light: 'DimmerInfo'} as const;
/**
 * `Object.hasOwn` keeps a type such as "toString" from finding an inherited member. A missing or
 * unknown type gets the general title.
 */
const titleOf = (type = '') => t(Object.hasOwn(titles, type) ? titles[type as keyof typeof titles] : 'DeviceInfo');

/**
 * Gathers what the page needs from the store in one flat object. That object is new on each call,
 * so the page compares it with `shallowEqual`; a field that builds a new object or array here
 * would have the page drawn again after every change of the store.
 */
const stateOf = (mac: string) => (state: RootState) => {
  const view = viewOf(state);
  const {device, nodesFetched, isCloudCtrl} = view;
  const {found, isGateway} = findDevice(view, mac);
  // `isConnecting` needs local control, a mesh with nodes and no link: under cloud control, or
  // with no nodes, there is no link to wait for. Firmware is matched by mesh address, the online
  // entry by MAC.
  return {
    found,
    isGateway,
    isLightString: checkNodeIsLightString({node: found}),
    firmware: device.meshOta.find(({meshAddress}) => meshAddress === found?.a)?.version,
    isCloudCtrl,
    isConnecting: !isCloudCtrl && nodesFetched.length > 0 && !device.connected,
    isBluetoothOn: device.bluetoothEnabled,
    online: device.meshOnline.find(({macAddress}) => macAddress === mac),
    isLeaving: leavingIn(view.mesh, device.removals).has(mac),
  };
};

export const LayoutComponent = ({navigation, route}: DeviceInfoProps) => {
  const {deviceMac: mac = '', type} = route.params ?? {};
  const actions = useActions();
  const {getState} = useStore<RootState>();
  const {found, isGateway, isLightString, isCloudCtrl, online, ...state} = useSelector(stateOf(mac), shallowEqual);
  // A block is missing here until its first reading is told, which is not the same as a reading
  // that has ended or failed.
  const [readings, setReadings] = useState<Partial<Record<Block, Reading>>>({});
  const [profile, setProfile] = useState<DriverProfile>({});
  const [tool, open] = useState<Tool>();
  const [title] = useState(() => titleOf(type));
  // Tools and reader are made once and live as long as the page, with the MAC of the first
  // drawing. They get `getState` instead of values, so that they can look up the store as it is
  // when they are used.
  const [tools] = useState(() => createDeviceTools({getState, actions, mac}));
  const [reader] = useState(() =>
    createReader({
      getState,
      actions,
      mac,
      // Merges into the latest state, as two blocks may report before the page is drawn again;
      // spreading `readings` from this closure would lose one of them.
      told: (block, reading) => setReadings((before) => ({...before, [block]: reading})),
      gotProfile: setProfile,
    }),
  );
  useHiddenTabBar(navigation);
  const {isConnecting} = state;
  // Also when the link is back: what was asked meanwhile has failed.
  // Light strings know none of these questions, nor any of the tools.
  useEffect(() => {
    // `isLightString` is among the dependencies, so the questions are asked after all if the
    // device turns out to be of another kind.
    if (isLightString) return;
    if (isConnecting) reader.wait();
    else void reader.getAllDeviceInfo();
  }, [reader, isConnecting, isLightString]);
  // The server keeps the last readings of a device that it does not hear any more.
  const isSilent = isCloudCtrl && isKnownOffline(online);
  // A ref, as the earlier value is only compared and needs no drawing. It starts as false, so the
  // first run asks nothing here; only the step from silent to heard does.
  const wasSilent = useRef(false);
  // It may have restarted with other firmware.
  useEffect(() => {
    if (wasSilent.current && !isSilent) void reader.readIdentity();
    wasSilent.current = isSilent;
  }, [reader, isSilent]);
  // Back from the settings of a gateway, nobody needs the link to it any more.
  useEffect(
    () => navigation.addListener('focus', () => open((before) => (before === 'settings' ? undefined : before))),
    [navigation],
  );

  // Its record goes when it has left, or the user has given it up.
  const wasLeaving = useRef(false);
  // While the record exists, the ref notes whether a removal is under way; once the record is
  // gone, the note tells whether to go back. A MAC that was never found therefore leaves the page
  // open. An open dialog also holds the page, and as `tool` is a dependency, closing it runs the
  // check again.
  const {isLeaving} = state;
  useEffect(() => {
    if (found) wasLeaving.current = isLeaving;
    else if (wasLeaving.current && !tool) navigation.goBack();
  }, [found, isLeaving, tool, navigation]);

  // This return has to stay below all hooks, as React needs the same hooks in the same order at
  // each drawing.
  if (!state.isBluetoothOn) return <BluetoothOff title={title} onBack={navigation.goBack} />;

  // From here on there is always a node: without a record it has the MAC, an empty name and an
  // empty `p`, so the rows and dialogs need no check of their own.
  const node = found ?? stranger(mac);
  const kind = getModelIdStringType({node});
  const {identity, telemetry} = readings;
  // An upgrade may have changed the version, so the identity is read again. `tool` is still the
  // one of this drawing, even after `open(undefined)`.
  const closeTool = () => {
    open(undefined);
    if (tool === 'upgrade') void reader.readIdentity();
  };
  const readTelemetry = () => {
    say('TryToGetDynamicInformationAgain');
    void reader.readAgain('telemetry');
  };
  // Only below the readings of a lamp there is something that would move.
  const isAwaited = (reading?: Reading) => kind === 'light' && !isLightString && (!reading || !!reading.isRunning);
  // For a lamp, a missing reading counts as awaited just like a running one; once a reading has
  // ended, in success or failure, it does not.
  const dynamic = telemetryRows(online, isAwaited(telemetry));
  // Without any telemetry reading the values count as old too, since `!undefined` is true. The
  // identity below differs: it is marked old only when there is a reading that is not new.
  const areReadingsOld = isSilent || !telemetry?.isNew;
  // Reset, upgrade and settings open only if their check in `tools` gives true. Reboot and log
  // open without one.
  const menu = (
    <AtEdge>
      <Menu
        label={t('More')}
        items={[
          {text: t('Reboot'), onPress: () => open('reboot')},
          {text: t('Reset'), onPress: () => tools.mayReset() && open('reset')},
          {text: t('Upgrade'), onPress: () => tools.mayUpgrade() && open('upgrade')},
          {text: t('Log'), onPress: () => open('log')},
          ...(isGateway ? [{text: t('GatewaySetting'), onPress: () => tools.mayConfigure() && open('settings')}] : []),
        ]}
      />
    </AtEdge>
  );
  // The kind of device picks the sections: a gateway gets its uplink and no profile, while a
  // sensor or light string gets neither. The dynamic section needs rows or, except for a gateway,
  // a failed reading, so that the failure and the button to try again can be seen. After a reset
  // the page goes back at once, without `closeTool`.
  return (
    <Screen title={title} onBack={navigation.goBack} right={isLightString ? undefined : menu}>
      {isConnecting && (
        <View style={styles.connecting}>
          <MovingBar label={t('Connecting')} />
        </View>
      )}
      <ScrollView contentContainerStyle={styles.page}>
        <Section
          title={t('Basic')}
          reading={identity}
          onRefresh={() => void reader.readAgain('identity')}
          rows={
            isLightString
              ? [{label: 'SWVR', value: state.firmware ?? ''}]
              : versionRows(node, isGateway, online, isAwaited(identity))
          }
          areOld={identity && !identity.isNew}
        >
          <InfoLine
            label={t('Name')}
            value={node.n}
            isOneLine
            end={
              <AtEdge>
                <IconButton icon="pencil-outline" label={`${t('Edit')}, ${t('Name')}`} onPress={() => open('name')} />
              </AtEdge>
            }
          />
          {addressRows(node).map((row) => (
            <InfoLine key={row.label} {...row} />
          ))}
        </Section>
        {(dynamic.length > 0 || (telemetry?.failure && !isGateway)) && (
          <Section
            title={t('Dynamic')}
            reading={telemetry}
            warning={isSilent ? t('DeviceOffline') : undefined}
            canRefresh
            onRefresh={readTelemetry}
            rows={dynamic}
            areOld={areReadingsOld}
          />
        )}
        {isGateway && <Section title={t('Config')} rows={uplinkRows(online)} areOld={areReadingsOld} />}
        {!isGateway && !isLightString && kind !== 'sensor' && (
          <Section
            title={t('Profile')}
            reading={readings.profile}
            onRefresh={() => void reader.readAgain('profile')}
            rows={profileRows(profile)}
          />
        )}
      </ScrollView>
      <ToolDialogs {...{tool, node, tools, navigation}} onClose={closeTool} onReset={navigation.goBack} />
    </Screen>
  );
};

const styles = StyleSheet.create({
  // Over the page, so that nothing moves when the link comes and goes.
  connecting: {position: 'absolute', top: 1, left: 0, right: 0, alignItems: 'center'},
  page: {paddingHorizontal: margin.page, paddingBottom: space.xl},
});
