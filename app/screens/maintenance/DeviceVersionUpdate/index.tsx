// Replaces the firmware of nodes through the driver of the mesh, with an image that ships with the app or a picked file.

import {useEffect, useRef, useState} from 'react';
import {StyleSheet, View} from 'react-native';
import {shallowEqual, useSelector, useStore} from 'react-redux';
import {useActions} from '../../../cloud/actions';
import {chosenFirmware} from '../../../common/otaFirmwareTable';
import {config} from '../../../configs/config';
import {t} from '../../../configs/t';
import {reasonText} from '../../../mesh/driverFailure';
import {files} from '../../../platform/files';
import {pickers} from '../../../platform/pickers';
import {MeshWaiting} from '../../../shell/MeshWaiting';
import {margin, space} from '../../../shell/theme';
import {useHiddenTabBar} from '../../../shell/useHiddenTabBar';
import {useTaps} from '../../../shell/useTaps';
import {BluetoothOff, Button, ListFrame, Press, Screen, Text} from '../../../shell/widgets';
import type {RootState} from '../../../store/rootReducer';
import {LOG} from '../../../utils/log';
import {say} from '../../../utils/say';
import {MeshNodeList, type MeshNodeListInstance, type MeshNodeListProps} from '../../nodes';
import {takeFirmware} from './firmwareFile';

export interface DeviceVersionUpdateProps {
  /**
   * Put together from what the node list and the tab bar hook ask for, so a change in either shows
   * up here as a type error.
   */
  navigation: NonNullable<MeshNodeListProps['navigation']> & Parameters<typeof useHiddenTabBar>[0] & {goBack(): void};
  /** `isClaimed` false: what a scan has found, instead of the members of the mesh */
  route: {params?: {isClaimed?: boolean}};
}

/**
 * Makes a new object at each call, so it has to be used with `shallowEqual`; with the default
 * comparison any change in the store would draw the page again. In `percent` a master progress of
 * 0 gives way to that of the slaves: 0 and 40 give 40.
 */
const updateState = ({device}: RootState) => ({
  isBluetoothOn: device.bluetoothEnabled,
  driver: device.meshModule,
  meshOta: device.meshOta,
  isUpdating: device.otaSndState !== 'idle',
  canStop: device.otaRcvMasterComplete && device.isMeshOtaMode,
  percent: device.otaRcvMasterProgress || device.otaRcvSlaveProgress,
});

export const LayoutComponent = ({navigation, route}: DeviceVersionUpdateProps) => {
  const {isClaimed = true} = route.params ?? {};
  const actions = useActions();
  // For values needed at the moment of a press or effect, which need not cause a drawing.
  const {getState} = useStore<RootState>();
  const {isBluetoothOn, driver, meshOta, isUpdating, canStop, percent} = useSelector(updateState, shallowEqual);
  const [isForced, setForced] = useState(false);
  // If the config asks for the taps, "any version" stays hidden until `useTaps` reports them on
  // the title; otherwise it is there from the start.
  const [canPick, setPick] = useState(!config.tap7ToShowUpgradeAnyVersion);
  const onTitle = useTaps(() => setPick(true));
  const list = useRef<MeshNodeListInstance>(undefined);
  useHiddenTabBar(navigation);
  useEffect(() => {
    actions.resetAppOtaFileInfo();
    // The driver is read from the store here and is not a dependency, so a later change of driver
    // does not reset the file info again.
    getState().device.meshModule?.getFirmwareVersion({});
  }, [actions, getState]);

  if (!isBluetoothOn) return <BluetoothOff title={t('Upgrade')} onBack={navigation.goBack} />;

  // Puts a picked file in place of the shipped image. The state changes in the last two steps,
  // after the file has passed, so a cancelled or invalid choice leaves the offer as it was.
  const pick = async () => {
    const picked = await pickers.document().catch((failure) => say(reasonText(failure), {isError: true}));
    if (!picked || !driver) return;
    // A failed read goes on as an empty file and meets the same check as any other content.
    const file = await files.readBytes(picked.path).catch((error) => {
      LOG.warn('The file could not be read:', error);
      return new Uint8Array();
    });
    const version = takeFirmware(file, driver);
    // Compared with `undefined` on purpose: an empty version is still an accepted file, as
    // `takeFirmware` gives one when the driver states no version length.
    if (version === undefined) return say('InvalidFirmware');
    // Offers the update whatever the versions of the nodes are.
    setForced(true);
    actions.saveFileVersion(version);
  };
  // Checks the selection and the image first, since from `saveOtaSndState` on the page shows a
  // running update, and each way out after that has to lead back to 'idle'.
  const update = async () => {
    const selected = list.current?.getSelected() ?? [];
    if (!selected.length) return say('SelectAOrMore');
    const firmware = chosenFirmware();
    // Checked here as well as in `pick`, because the chosen image need not come from a picked
    // file.
    if (!firmware || !driver?.isValidFirmware(firmware)) return say('InvalidFirmware');
    say('OtaFirmwarePushing');
    actions.saveOtaSndState('meshOta');
    // In this mode the driver gets all addresses in one call, and its promise settling is not the
    // end of the update. So just a rejection sets 'idle' here.
    if (getState().device.isMeshOtaMode) {
      // Nodes without an address drop out: `a` of 5, none and 7 gives [5, 7]. An address of 0
      // would stay, as `??` replaces only null and undefined.
      const meshAddresses = selected.flatMap(({a}) => a ?? []);
      // How it goes comes as events.
      Promise.resolve(driver.startOta({meshAddresses, firmware})).catch(() => actions.saveOtaSndState('idle'));
      return;
    }
    // Outside that mode the list updates the nodes itself, and its promise ends the state, whether
    // it resolves or rejects.
    await list.current?.directOtaNodes({firmware}).finally(() => actions.saveOtaSndState('idle'));
  };

  // The list hands itself over through `refThis`, so at the first drawing the ref is empty and
  // nothing is offered yet. Setting a ref draws nothing; the answer counts from the next drawing
  // on.
  const isOffered = isForced || !!list.current?.isNodesUpdatable({meshOta});
  // The order decides: without an offer the button checks for versions, with one it starts the
  // update, and during an update it stops it or just shows that it is busy. Stopping needs both
  // flags behind `canStop`.
  const button = () => {
    if (!isOffered) return <Button wide label={t('CheckUpdate')} onPress={() => driver?.getFirmwareVersion({})} />;
    if (!isUpdating) return <Button wide label={t('NewVersionFoundUpdateNow')} onPress={() => void update()} />;
    return canStop ? (
      <Button wide label={t('StopUpdateMeshNode')} onPress={() => driver?.stopMeshOta({tag: 'user_stop'})} />
    ) : (
      <Button wide busy label={t('UpdatingConnectedNode')} onPress={() => undefined} />
    );
  };
  // In some languages it takes two lines.
  const anyVersion = (
    <Press label={t('AnyVersion')} onPress={() => void pick()} style={styles.right}>
      <Text kind="small" color="barText" align="right" numberOfLines={2}>
        {t('AnyVersion')}
      </Text>
    </Press>
  );
  // A percentage of 0 is left out, so the title says just that it is waiting.
  const progress = percent ? `${t('Waiting')} ${percent}%` : t('Waiting');
  return (
    <Screen
      title={isUpdating ? progress : t('Upgrade')}
      onTitle={onTitle}
      onBack={navigation.goBack}
      right={canPick && !isUpdating ? anyVersion : undefined}
    >
      <ListFrame foot={<View style={styles.button}>{button()}</View>}>
        {driver ? (
          <MeshNodeList
            refThis={(made) => {
              list.current = made;
            }}
            isClaimed={isClaimed}
            navigation={navigation}
            textVersion
          />
        ) : (
          <MeshWaiting />
        )}
      </ListFrame>
    </Screen>
  );
};

const styles = StyleSheet.create({
  right: {alignItems: 'flex-end'},
  button: {padding: margin.page, paddingBottom: space.xl},
});
