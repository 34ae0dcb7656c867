// Devices in reach and the ways to claim them: ticked in the list, by the code on them, or by their tag. It takes all the
// room that its page or dialog gives it.

import {useFocusEffect} from '@react-navigation/native';
import {useCallback, useLayoutEffect, useRef, useState, useSyncExternalStore} from 'react';
import {StyleSheet, View} from 'react-native';
import {useSelector, useStore} from 'react-redux';
import {useActions} from '../../../cloud/actions';
import {t} from '../../../configs/t';
import {viewOf} from '../../../mesh/runtime/view';
import {margin, space} from '../../../shell/theme';
import {Button, Loading} from '../../../shell/widgets';
import type {RootState} from '../../../store/rootReducer';
import {MeshNodeList} from '../list/MeshNodeList';
import type {MeshNodeListInstance, MeshNodeListProps} from '../list/types';
import {claimTicked} from './claimTicked';
import {WayButton} from './WayButton';

export interface ClaimPanelProps extends Pick<MeshNodeListProps, 'navigation' | 'refThis' | 'textRssi'> {
  onQrCode(): void;
  onNfc(): void;
  /** stands on the ground of a page, not on a dialog */
  onWall?: boolean;
}

export const ClaimPanel = ({navigation, refThis, textRssi, onQrCode, onNfc, onWall}: ClaimPanelProps) => {
  const actions = useActions();
  const {getState} = useStore<RootState>();
  const hasDriver = useSelector(({device}: RootState) => !!device.meshModule && device.meshModuleServiceConnected);
  const isClaiming = useIsClaiming(list);
  const refresh = useCallback(() => void list?.refreshMeshNodes(), [list]);
  useFocusEffect(refresh);

  return (
    <View style={styles.panel}>
      <View style={styles.list}>
        {hasDriver ? (
          <MeshNodeList
            refThis={(instance) => {
              made.current = instance;
              refThis?.(instance);
            }}
            navigation={navigation}
            noHeader
            isHeaderRefreshable={false}
            textRssi={textRssi}
            topCheckAllBox
            leftTypeRightName
            pullToRefresh={refresh}
          />
        ) : (
          <Loading text={t('Waiting')} />
        )}
      </View>
      <View style={styles.ways}>
        <WayButton icon="qrcode-scan" label={t('QrCode')} disabled={isClaiming} onPress={onQrCode} onWall={onWall} />
        <WayButton icon="nfc-variant" label="NFC" disabled={isClaiming} onPress={onNfc} onWall={onWall} />
      </View>
      <View style={styles.buttons}>
        {isClaiming && (
          <Button kind={onWall ? 'plainOnWall' : 'plain'} label={t('Cancel')} onPress={() => list?.stopClaim()} />
        )}
        <View style={styles.main}>
          <Button
            wide
            label={t('Confirm')}
            disabled={isClaiming}
            onPress={() => list && void claimTicked(list, {view: () => viewOf(getState()), actions})}
          />
        </View>
      </View>
    </View>
  );
};

const styles = StyleSheet.create({
  panel: {flex: 1, minHeight: 0, paddingBottom: margin.page},
  list: {flex: 1, minHeight: 0},
  ways: {flexDirection: 'row', gap: space.m, padding: margin.page},
  buttons: {flexDirection: 'row', alignItems: 'center', paddingHorizontal: margin.page},
  main: {flex: 1},
});
