/*
 * Draws the devices of a link as rows below a line that tells whether a scan is going on. It
 * neither scans nor selects: the state comes in through `link`, and presses and refreshes go out
 * through the callbacks. The same list serves pages that tick several devices and pages where a
 * press acts at once. When it is empty, it explains why, with an obstacle taking precedence over a
 * hint.
 */
import type {ReactNode} from 'react';
import {StyleSheet, View} from 'react-native';
import {t} from '../../configs/t';
import type {FoundDevice, LinkState} from '../../mesh/deviceLink/linkState';
import {space} from '../../shell/theme';
import {List, MovingBar, Row, StatusDot, Text, TickBox} from '../../shell/widgets';
import {notFoundHints} from './notFound';
import {useObstacle} from './useObstacle';

interface FoundDevicesProps {
  /**
   * Just these four fields are needed, so an owner can pass less than a whole link state.
   */
  link: Pick<LinkState, 'mode' | 'peripherals' | 'isScanning' | 'refreshing'>;
  /**
   * Also called without boxes; what a press means is then up to the owner.
   */
  onToggle(id: string): void;
  onRefresh(): void;
  /** one certain device is looked for */
  isTargeted?: boolean;
  /** A press on a device does the work at once. */
  hasNoBoxes?: boolean;
  /** The devices are being worked on. */
  isBusy?: boolean;
  /** below the row of a device */
  more?: (device: FoundDevice) => ReactNode;
}

/** Devices that answer around the phone, to be ticked for what comes next. */
export const FoundDevices = (props: FoundDevicesProps) => {
  const {link, onToggle, onRefresh, isTargeted, hasNoBoxes, isBusy, more} = props;
  // A reason why nothing can be found replaces the hint below in the empty list.
  const obstacle = useObstacle(link.mode);
  // The device is woken first.
  const isLooking = link.isScanning || link.refreshing;
  // For one certain device the hints show even during the scan. Otherwise the hint waits for its
  // end; until then this is `false`, which becomes `undefined` for the empty text.
  const hint = isTargeted
    ? notFoundHints()
    : !isLooking && t('CanNotFoundNearbyDeviceByBluetoothThisTimePleaseTryAgain');
  // Pulling to refresh is off while the devices are being worked on, and the button of the empty
  // list is off during a scan.
  return (
    <>
      <View style={styles.status} aria-live="polite">
        <Text color="barSoft">{t(isLooking ? 'Scanning' : 'Scanned')}</Text>
        {isLooking && <MovingBar />}
      </View>
      <List
        rows
        items={link.peripherals}
        keyOf={({id}) => id}
        extraData={more}
        onRefresh={isBusy ? undefined : onRefresh}
        draw={(device) => {
          // `isSelected` may be missing and then counts as not ticked. Without boxes the row gets
          // no checked state at all, as `false` would make it an unticked one.
          const {id, name, rssi, isSelected = false, connecting, connected} = device;
          return (
            <>
              <Row
                start={!hasNoBoxes && <TickBox checked={isSelected} />}
                checked={hasNoBoxes ? undefined : isSelected}
                label={name}
                value={`${rssi}db`}
                busy={connecting ? t('Connecting') : undefined}
                note={connected ? t('Connected') : undefined}
                noteColor="okText"
                sign={connected ? <StatusDot status="online" /> : undefined}
                disabled={isBusy}
                onPress={() => onToggle(id)}
              />
              {more?.(device)}
            </>
          );
        }}
        empty={{
          text: obstacle ?? (hint || undefined),
          button: isLooking ? undefined : {label: t('Refresh'), onPress: onRefresh},
        }}
      />
    </>
  );
};

const styles = StyleSheet.create({
  status: {flexDirection: 'row', alignItems: 'center', gap: space.m, minHeight: 44, paddingHorizontal: space.l},
});
