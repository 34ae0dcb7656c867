import {StyleSheet, View} from 'react-native';
import {type PeerGateway, shortPeer} from '../../../common/busNodes';
import {t} from '../../../configs/t';
import type {TextKey} from '../../../i18n';
import {colors, radius, space} from '../../../shell/theme';
import {Icon, Row, StatusDot, Text, Tile} from '../../../shell/widgets';
import type {StatusDotProps} from '../../../shell/widgets/StatusDot';

type Reach = 'off' | 'connecting' | 'here' | 'away';

const reaches: Record<Reach, {dot: Pick<StatusDotProps, 'status' | 'color'>; text: TextKey}> = {
  off: {dot: {status: 'offline'}, text: 'OFF'},
  connecting: {dot: {status: 'online', color: 'warning'}, text: 'Connecting'},
  here: {dot: {status: 'online', color: 'okText'}, text: 'Connected'},
  away: {dot: {status: 'offline', color: 'infoText'}, text: 'Disconnected'},
};

interface GatewayRowProps {
  gateway: PeerGateway;
  ownPeer: string;
  /** the one that the service is looking for */
  connecting: unknown;
  /** where it is connected, and nothing when it is not */
  addr?: string;
  version?: string;
  onPress(): void;
}

function reachOf({gateway, ownPeer, connecting, addr}: GatewayRowProps): Reach {
  if (gateway.status === 0) return 'off';
  if (connecting === gateway.peer) return 'connecting';
  return gateway.peer === ownPeer || addr !== undefined ? 'here' : 'away';
}

export const GatewayRow = (props: GatewayRowProps) => {
  const {gateway, ownPeer, addr, version, onPress} = props;
  const {text, dot} = reaches[reachOf(props)];
  const isOwn = gateway.peer === ownPeer;
  const where = [isOwn && t('LocalPeer'), addr].filter(Boolean).join(', ');
  return (
    <Row
      start={<Tile picture="device-gateway" badge={<StatusDot {...dot} />} />}
      label={gateway.name || shortPeer(gateway.peer)}
      note={where || t(text)}
      noteColor={isOwn ? 'okText' : 'soft'}
      state={[where && t(text), version && `v${version}`].filter(Boolean).join(', ')}
      minHeight={60}
      sign={
        <View style={styles.end}>
          {!!version && (
            <View style={styles.version}>
              <Text kind="model" color="warning" maxFontSizeMultiplier={1}>
                {`v${version}`}
              </Text>
            </View>
          )}
          <Icon name="chevron-right" color="edge" />
        </View>
      }
      onPress={onPress}
    />
  );
};

const styles = StyleSheet.create({
  end: {flexDirection: 'row', alignItems: 'center', gap: space.s},
  version: {
    paddingHorizontal: space.s,
    paddingVertical: space.xs,
    borderRadius: radius.tile,
    backgroundColor: colors.socket,
  },
});
