/*
 * Draws one thread as a row of three buttons and reports through `onOpen` which page was asked
 * for. Touches beside the buttons fall to the row around them, which opens the same page as the
 * button of the lamps. That outer row is hidden from screen readers and from the keyboard, since
 * it would otherwise cover the buttons inside it, each of which has a label of its own. The row
 * keeps no state and does not navigate by itself.
 */
import {Pressable, StyleSheet, View} from 'react-native';
import {t} from '../../../configs/t';
import type {PeerThread} from '../../../platform/peerNode/types';
import {colors, margin, radius, size, space} from '../../../shell/theme';
import {FittingText, Icon, Press, Text} from '../../../shell/widgets';

/**
 * The names go to the navigator as they stand, so they have to match its routes.
 */
export type ThreadRoute = 'TextileChat' | 'DravelGateway' | 'DravelNodes';

interface ThreadRowProps {
  thread: PeerThread;
  /**
   * Gets the route alone; the page with the list adds the thread that the route needs.
   */
  onOpen(route: ThreadRoute): void;
}

/** Leads to the chat, to the history and, wherever else it is touched, to the lamps. */
export const ThreadRow = ({thread: {name, peer_count}, onOpen}: ThreadRowProps) => (
  <Pressable accessible={false} focusable={false} onPress={() => onOpen('DravelNodes')} style={styles.row}>
    <Press label={`${name}, peers ${peer_count}`} onPress={() => onOpen('TextileChat')}>
      <View style={styles.peers}>
        {/* The name needs the room. */}
        <Text kind="smallStrong" maxFontSizeMultiplier={1}>
          peers
        </Text>
        <Text kind="smallStrong" color="failureText" maxFontSizeMultiplier={1}>
          {peer_count}
        </Text>
      </View>
    </Press>
    <Press label={`${name}, ${t('GatewayHistory')}`} onPress={() => onOpen('DravelGateway')} style={styles.name}>
      <FittingText kind="name" smaller="smallStrong" numberOfLines={2}>
        {name}
      </FittingText>
      <Text kind="second" color="soft">
        {t('GatewayHistory')}
      </Text>
    </Press>
    <Press label={`${name}, ${t('LightNodesState')}`} onPress={() => onOpen('DravelNodes')} style={styles.lamps}>
      <Icon name="lightbulb-outline" color="soft" />
      <Icon name="chevron-right" color="edge" />
    </Press>
  </Pressable>
);

/**
 * `name` takes the free room to its right, which keeps the lamps at the edge of the row. It may
 * also shrink, so a long name wraps instead of pushing them out.
 */
const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: space.m,
    minHeight: 60,
    paddingHorizontal: margin.card,
    paddingVertical: space.s,
  },
  peers: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.xs,
    minHeight: size.smallButton,
    paddingHorizontal: space.m,
    borderRadius: radius.pill,
    backgroundColor: colors.wall,
  },
  name: {flexShrink: 1, marginRight: 'auto'},
  lamps: {flexDirection: 'row', alignItems: 'center'},
});
