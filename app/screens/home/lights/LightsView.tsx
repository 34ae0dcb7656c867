import {StyleSheet, View} from 'react-native';
import type {MeshNode} from '../../../common/records';
import {t} from '../../../configs/t';
import {useNoAnswer} from '../../../shell/noAnswer';
import {StaleNotice} from '../../../shell/StaleNotice';
import {margin} from '../../../shell/theme';
import {useWatchedRows} from '../../../shell/useLamps';
import {IconButton, List, ListFrame, type MessageProps, SearchField, useTypeScale} from '../../../shell/widgets';
import {LightCounts} from './LightCounts';
import {LightRow, type LightRowProps, lightRowHeight} from './LightRow';

interface LightsViewProps extends Omit<LightRowProps, 'light'> {
  lights: readonly MeshNode[];
  /** how many lights the phone knows, whatever is searched for */
  count: number;
  /** as typed */
  search: string;
  onSearch(text: string): void;
  /** without a mesh there is nothing to scan for or to filter */
  hasMesh: boolean;
  /** The server has yet to tell what is in there. */
  isUnread: boolean;
  isFiltered: boolean;
  onFilter(): void;
  onScan(): void;
  /** Shows all lights again. */
  onClear(): void;
  isLoading: boolean;
  /** The server did not answer: the rows are what the phone has stored. */
  hasFailed: boolean;
  onRefresh?(): void;
  onEnd(): void;
  onClaim(): void;
}

function emptyFace({count, search, onClear, onClaim}: LightsViewProps): MessageProps {
  if (!count) {
    return {
      picture: 'man-add-light',
      text: t('PleaseClaimLightInDevicePageFirst'),
      button: {label: t('ClaimDevice'), onPress: onClaim},
    };
  }
  return {title: `${t('Light')}: 0`, text: search, button: {label: t('Clear'), onPress: onClear}};
}

export const LightsView = (props: LightsViewProps) => {
  const {lights, count, search, onSearch, hasMesh, isUnread, isFiltered, onFilter, onScan} = props;
  const {isLoading, hasFailed, onRefresh, onEnd, wishes, control, isCloudCtrl, connected, onOpen} = props;
  const watchRows = useWatchedRows(isCloudCtrl);
  const noAnswer = useNoAnswer(() => onRefresh?.(), isLoading);
  return (
    <ListFrame
      head={
        <>
          <View style={styles.search}>
            <SearchField
              label={t('PleaseEnterLightName')}
              value={search}
              onChange={onSearch}
              right={hasMesh && <IconButton icon="qrcode-scan" label={t('ScanQRCode')} onPress={onScan} />}
            />
            {hasMesh && (
              <IconButton
                kind="outlined"
                icon={isFiltered ? 'filter' : 'filter-outline'}
                label={t('Filter')}
                pressed={isFiltered}
                onPress={onFilter}
              />
            )}
          </View>
          <LightCounts isCloudCtrl={isCloudCtrl} count={count} />
        </>
      }
      foot={onRefresh && lights.length > 0 && <StaleNotice {...{hasFailed, onRefresh, isLoading}} />}
    >
      <List
        rows
        rowHeight={lightRowHeight(useTypeScale())}
        items={lights}
        keyOf={({m}) => m}
        draw={(light) => <LightRow {...{light, wishes, control, isCloudCtrl, connected, onOpen}} />}
        refreshing={isLoading}
        onRefresh={onRefresh}
        hasRefreshButton={hasFailed}
        onEndReached={onEnd}
        onSeen={(rows) => watchRows(rows.map(({a}) => a))}
        loading={isUnread ? t('FetchingDataFromServer') : undefined}
        failed={hasFailed && onRefresh && (count > 0 || isUnread) ? noAnswer : undefined}
        empty={emptyFace(props)}
      />
    </ListFrame>
  );
};

const styles = StyleSheet.create({
  search: {flexDirection: 'row', gap: 10, paddingHorizontal: margin.page},
});
