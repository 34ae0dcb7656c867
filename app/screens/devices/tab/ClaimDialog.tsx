/*
 * Shows a dialog with a list of unclaimed devices and two buttons that lead to claiming by code or
 * by tag. The list component hands its instance up once it is mounted, and the dialog keeps that
 * instance in state, subscribes to it and calls its methods. Confirm starts the claim on the
 * instance; while the instance reports that it is configuring, Confirm and both buttons are
 * disabled. Until the mesh module is there and its service connected, a loading text takes the
 * place of the list.
 */
import {useCallback, useEffect, useRef, useState, useSyncExternalStore} from 'react';
import {StyleSheet, View} from 'react-native';
import {useSelector, useStore} from 'react-redux';
import {config} from '../../../configs/config';
import {t} from '../../../configs/t';
import {viewOf} from '../../../mesh/runtime/view';
import {colors, margin, radius, space} from '../../../shell/theme';
import {Dialog, Icon, type IconName, Loading, Press, Text} from '../../../shell/widgets';
import type {RootState} from '../../../store/rootReducer';
import {say} from '../../../utils/say';
import {MeshNodeList, type MeshNodeListInstance, type MeshNodeListProps} from '../../nodes';

export interface ClaimDialogProps extends Pick<MeshNodeListProps, 'navigation'> {
  onClose(): void;
  onQrCode(): void;
  onNfc(): void;
}

interface UnclaimedProps extends Pick<MeshNodeListProps, 'navigation'> {
  /** gets the list, and nothing when that is gone */
  onList(list: MeshNodeListInstance | undefined): void;
}

/** Looks for devices as soon as it is there. */
const Unclaimed = ({navigation, onList}: UnclaimedProps) => {
  const list = useRef<MeshNodeListInstance>(undefined);
  const refresh = () => void list.current?.refreshMeshNodes();
  useEffect(() => {
    // The ref is filled before effects run, so the instance is there by now. The refresh comes
    // after handing it up.
    onList(list.current);
    void list.current?.refreshMeshNodes();
    // Makes the dialog drop its subscription to a list that is gone, for instance when the service
    // disconnects and the loading text returns.
    return () => onList(undefined);
  }, [onList]);
  return (
    <MeshNodeList
      refThis={(made) => {
        list.current = made;
      }}
      navigation={navigation}
      noHeader
      isHeaderRefreshable={false}
      textRssi={false}
      topCheckAllBox
      leftTypeRightName
      pullToRefresh={refresh}
    />
  );
};

interface RoadProps {
  icon: IconName;
  label: string;
  disabled: boolean;
  onPress(): void;
}

const Road = ({icon, label, disabled, onPress}: RoadProps) => (
  <Press label={label} disabled={disabled} onPress={onPress} style={styles.road}>
    <Icon name={icon} size={28} color={disabled ? 'actionDisabled' : 'ink'} />
    <Text kind="smallStrong" align="center" color={disabled ? 'actionDisabled' : 'ink'}>
      {label}
    </Text>
  </Press>
);

/**
 * Both are needed: a module whose service is not connected still counts as not ready.
 */
const isReady = ({device}: RootState) => !!device.meshModule && device.meshModuleServiceConnected;
const nothing = () => undefined;

/** The three ways to claim a device: ticked in the list of those in reach, by its code, by its tag. */
export const ClaimDialog = ({navigation, onClose, onQrCode, onNfc}: ClaimDialogProps) => {
  const {getState} = useStore<RootState>();
  const hasDriver = useSelector(isReady);
  const [list, setList] = useState<MeshNodeListInstance>();
  // Keeps its identity until the list changes; a new function on each render would make
  // useSyncExternalStore subscribe anew each time. Without a list there is nothing to leave, so
  // the unsubscriber does nothing.
  const subscribe = useCallback((listener: () => void) => list?.subscribe(listener) ?? nothing, [list]);
  // The flag lives on the instance, outside React's state, so it is read again whenever the list
  // notifies its listeners. Without a list it is false.
  const isBusy = useSyncExternalStore(subscribe, () => !!list?.configing);

  const claimNodes = () => {
    // Reads the flag from the instance itself, since a press can come before the disabled button
    // is drawn.
    if (!list || list.configing) return;
    const {isCloudLogin, mesh, device} = viewOf(getState());
    // Without a cloud login, only a mesh with createType 'offlineCreated' can go on; with no mesh
    // at all the message appears too.
    if (!isCloudLogin && mesh?.createType !== 'offlineCreated') {
      return say('ClaimDeviceInCurrentMeshNeedLoginFirst', {ms: 3000});
    }
    const canClaimAll = config.canClaimAllAtOnce && !!device.meshModule?.claimAllAtOnce;
    // All at once needs the config switch, a module that offers it, the box for all ticked and at
    // least three devices: 3 selected go to claimAllAtOnce, 2 go to config.
    const isAll = canClaimAll && list.isAllBoxChecked() && list.getSelectedLength() > 2;
    void (isAll ? list.claimAllAtOnce() : list.config());
  };

  return (
    <Dialog
      visible
      isList
      size="tall"
      title={t('ClaimDevice')}
      onClose={onClose}
      button={{label: t('Confirm'), onPress: claimNodes, disabled: isBusy}}
    >
      <View style={styles.list}>
        {hasDriver ? <Unclaimed navigation={navigation} onList={setList} /> : <Loading text={t('Waiting')} />}
      </View>
      <View style={styles.roads}>
        <Road icon="qrcode-scan" label={t('QrCode')} disabled={isBusy} onPress={onQrCode} />
        <Road icon="nfc-variant" label="NFC" disabled={isBusy} onPress={onNfc} />
      </View>
    </Dialog>
  );
};

const styles = StyleSheet.create({
  list: {flex: 1, minHeight: 0},
  roads: {flexDirection: 'row', gap: margin.page, paddingHorizontal: margin.page, paddingTop: space.s},
  road: {
    flex: 1,
    minHeight: 76,
    alignItems: 'center',
    gap: space.xs,
    borderRadius: radius.card,
    backgroundColor: colors.wall,
  },
});
