// Devices in reach and the ways to claim them: ticked in the list, by the code on them, or by their tag. It takes all the
// room that its page or dialog gives it.

import {useState} from 'react';
import {StyleSheet, View} from 'react-native';
import {t} from '../../../configs/t';
import {MeshWaiting} from '../../../shell/MeshWaiting';
import {margin, space} from '../../../shell/theme';
import {Button, type ButtonProps, ListFrame} from '../../../shell/widgets';
import {MeshNodeList} from '../list/MeshNodeList';
import type {MeshNodeListProps} from '../list/props';
import {useUnclaimedList} from './useUnclaimedList';
import {WayButton} from './WayButton';

interface ClaimPanelProps extends Pick<MeshNodeListProps, 'navigation' | 'refThis' | 'textRssi'> {
  onQrCode(): void;
  onNfc(): void;
  /** stands on the ground of a page, not on a dialog */
  onWall?: boolean;
}

/** Goes with the run that it stops, when the device in hand is done. */
const StopButton = ({kind, onStop}: Pick<ButtonProps, 'kind'> & {onStop(): void}) => {
  const [isStopping, setStopping] = useState(false);
  const stop = () => {
    setStopping(true);
    onStop();
  };
  return <Button kind={kind} label={t('Cancel')} onPress={stop} busy={isStopping} />;
};

export const ClaimPanel = ({navigation, refThis, textRssi, onQrCode, onNfc, onWall}: ClaimPanelProps) => {
  const {hasDriver, list, isClaiming, refresh, claim, ...made} = useUnclaimedList();
  return (
    <ListFrame
      foot={
        <View style={styles.foot}>
          <View style={styles.ways}>
            <WayButton
              icon="qrcode-scan"
              label={t('QrCode')}
              disabled={isClaiming}
              onPress={onQrCode}
              onWall={onWall}
            />
            <WayButton icon="nfc-variant" label="NFC" disabled={isClaiming} onPress={onNfc} onWall={onWall} />
          </View>
          <View style={styles.buttons}>
            {isClaiming && <StopButton kind={onWall ? 'plainOnWall' : 'plain'} onStop={() => list?.stopClaim()} />}
            <View style={styles.main}>
              <Button wide label={t('Confirm')} disabled={isClaiming} onPress={claim} />
            </View>
          </View>
        </View>
      }
    >
      {hasDriver ? (
        <MeshNodeList
          refThis={(instance) => {
            made.refThis(instance);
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
        <MeshWaiting />
      )}
    </ListFrame>
  );
};

const styles = StyleSheet.create({
  foot: {paddingBottom: margin.page},
  ways: {flexDirection: 'row', gap: space.m, padding: margin.page},
  // In large type each has a line of its own.
  buttons: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: margin.page,
  },
  main: {flexGrow: 1},
});
