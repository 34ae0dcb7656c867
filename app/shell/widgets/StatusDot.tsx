import {StyleSheet, View} from 'react-native';
import {type ColorName, colors, ownColors} from '../theme';

export type DeviceStatus = 'online' | 'offline' | 'failed';

export interface StatusDotProps {
  status: DeviceStatus;
  /** of disc or ring, where there are more states than these */
  color?: ColorName;
  /** The state in words. Without it the dot is silent, where its row says the state. */
  label?: string;
}

/** A light in an ink socket. The shape alone tells the state: disc, ring or "!". */
export const StatusDot = ({status, color, label}: StatusDotProps) => (
  <View
    role={label ? 'img' : undefined}
    aria-label={label}
    aria-hidden={label ? undefined : true}
    style={styles.socket}
  >
    {status === 'failed' ? (
      <>
        <View style={styles.stroke} />
        <View style={styles.point} />
      </>
    ) : (
      <View
        style={[
          styles[status],
          color && (status === 'online' ? {backgroundColor: colors[color]} : {borderColor: colors[color]}),
        ]}
      />
    )}
  </View>
);

const styles = StyleSheet.create({
  socket: {
    width: 18,
    height: 18,
    borderRadius: 9,
    backgroundColor: colors.socket,
    alignItems: 'center',
    justifyContent: 'center',
    ...ownColors,
  },
  online: {width: 8, height: 8, borderRadius: 4, backgroundColor: colors.on},
  offline: {width: 9, height: 9, borderRadius: 4.5, borderWidth: 2, borderColor: colors.offline},
  stroke: {width: 2.5, height: 6.5, borderRadius: 1, backgroundColor: colors.failure},
  point: {width: 2.5, height: 2.5, marginTop: 1, borderRadius: 1, backgroundColor: colors.failure},
});
