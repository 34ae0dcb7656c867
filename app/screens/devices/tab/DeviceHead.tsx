import {StyleSheet, View} from 'react-native';
import {t} from '../../../configs/t';
import {colors, margin, radius, size, space} from '../../../shell/theme';
import {IconButton, MovingBar, SearchField, Text} from '../../../shell/widgets';

interface DeviceHeadProps {
  /** how many devices the mesh has, whatever is searched for; absent while the phone does not know */
  count?: number;
  /** what the phone is doing for the whole mesh */
  busy?: string;
  isRemoving: boolean;
  search: string;
  onSearch(text: string): void;
  onScan(): void;
  onClaim(): void;
  isSelecting: boolean;
  onSelect(): void;
}

/** Stays in place whatever the list below it shows. */
export const DeviceHead = (props: DeviceHeadProps) => {
  const {count, busy, isRemoving, search, onSearch, onScan, onClaim, isSelecting, onSelect} = props;
  return (
    <>
      <View style={styles.line}>
        <Text kind="small" color="barSoft">
          {t('CurrentMesh')}
        </Text>
        <Text kind="count" color="barText">
          {count}
        </Text>
        <View style={styles.bars}>
          {busy && <MovingBar label={busy} />}
          {isRemoving && <MovingBar kind="removing" label={t('Removing')} />}
        </View>
        {!!count && (
          <View style={isSelecting && styles.marked}>
            <IconButton
              icon="checkbox-multiple-marked-outline"
              label={t('Select')}
              pressed={isSelecting}
              color={isSelecting ? 'ink' : 'barText'}
              onPress={onSelect}
            />
          </View>
        )}
      </View>
      <View style={styles.search}>
        <SearchField
          label={t('PleaseEnterDeviceName')}
          value={search}
          onChange={onSearch}
          right={<IconButton icon="qrcode-scan" label={t('ScanQRCode')} onPress={onScan} />}
        />
        <IconButton
          // The empty page and the selection have a main button of their own.
          kind={count && !isSelecting ? 'filled' : 'outlined'}
          icon="plus"
          label={t('ClaimDevice')}
          onPress={onClaim}
        />
      </View>
    </>
  );
};

const styles = StyleSheet.create({
  line: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s,
    minHeight: size.field + space.s,
    paddingLeft: 20,
    paddingRight: margin.page,
  },
  bars: {flex: 1, flexDirection: 'row', gap: space.s, overflow: 'hidden'},
  marked: {borderRadius: radius.pill, backgroundColor: colors.surface},
  search: {flexDirection: 'row', gap: 10, paddingHorizontal: margin.page, paddingBottom: 10},
});
