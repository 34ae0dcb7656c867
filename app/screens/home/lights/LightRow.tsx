import {memo} from 'react';
import {StyleSheet, View} from 'react-native';
import {type LightState, stateOfNode} from '../../../common/lightState';
import {isKnownOffline, isKnownOn} from '../../../common/onlineQueries';
import type {MeshNode} from '../../../common/records';
import {t} from '../../../configs/t';
import {largeType, margin, size, space, tightType, type} from '../../../shell/theme';
import {
  breakable,
  Level,
  type LevelFace,
  Press,
  StatusDot,
  Switch,
  Text,
  Tile,
  TouchArea,
  useLargeType,
} from '../../../shell/widgets';
import {useStanding} from '../shared/useStanding';
import type {Wishes} from '../shared/wishes';
import type {LightControl} from './lightControl';
import {useOnline} from './useOnline';

export interface LightRowProps {
  light: MeshNode;
  wishes: Wishes<LightState>;
  control: Pick<LightControl, 'blink' | 'switchTo' | 'dim'>;
  /** the server tells of each light whether it can be reached; else the lights do, while the phone has a link */
  isCloudCtrl: boolean;
  connected: boolean;
  onOpen(light: MeshNode): void;
}

/** Draws itself again when its own light changes, and for no other. */
export const LightRow = memo(({light, wishes, control, isCloudCtrl, connected, onOpen}: LightRowProps) => {
  const {n: name, m: mac} = light;
  const online = useOnline(mac);
  const {asked, running, failure} = useStanding(wishes, mac) ?? {};
  const {isOn, level} = {...stateOfNode(light, isKnownOn(light, online)), ...asked};
  const isOffline = isCloudCtrl && isKnownOffline(online);
  const isSilent = isOffline || (!isCloudCtrl && connected && !!online?.isSilent);
  // Then it shows as it was last.
  const isHeard = isCloudCtrl ? online?.isOn !== undefined : !!online?.isOnline;
  const face: LevelFace = isOffline ? 'disabled' : isSilent ? 'unheard' : isOn ? 'on' : 'off';
  const isFaulty = !!failure || !!online?.isFailure;
  const note = failure || (isSilent ? t('DeviceOffline') : online?.isFailure ? t('Fault') : undefined);

  const isLarge = useLargeType();
  const isLong = isLarge || !!failure;
  const reason = !!note && (
    <Text
      kind={isLong ? 'model' : 'second'}
      color={isFaulty ? 'failureText' : 'soft'}
      numberOfLines={isLong ? 2 : 1}
      maxFontSizeMultiplier={tightType}
      // The name is read with it.
      aria-hidden={isLarge}
    >
      {note}
    </Text>
  );

  return (
    <TouchArea onPress={() => onOpen(light)} style={styles.row}>
      <View style={styles.head}>
        <Press label={`${name}, ${t('LightWillBlink')}`} onPress={() => control.blink(light)}>
          <Tile picture="light" badge={isFaulty && <StatusDot status="failed" />} />
        </Press>
        <Press
          label={[name, note].filter(Boolean).join(', ')}
          onPress={() => onOpen(light)}
          style={[styles.words, !!failure && !isLarge && styles.reason]}
        >
          <Text kind="name" numberOfLines={isLarge ? 2 : 1}>
            {isLarge ? breakable(name) : name}
          </Text>
          {!isLarge && reason}
        </Press>
        <Switch
          label={name}
          value={isOn}
          running={running?.isOn}
          offline={isSilent || !isHeard}
          onChange={(value) => control.switchTo(light, value)}
        />
      </View>
      <Level
        kind="digits"
        label={name}
        note={reason}
        value={level}
        face={face}
        running={running?.level}
        onDone={(value, isStep) => control.dim(light, value, isStep)}
      />
    </TouchArea>
  );
});

const PADDING = {paddingTop: space.s, paddingBottom: 7};
const WORDS = type.name.lineHeight + type.second.lineHeight;
/** the name, and two lines that tell why something failed */
const REASON = type.name.lineHeight + 2 * type.model.lineHeight;
/** So far they reach into the padding, above and below. */
const OVERLAP = 5;

/** The same for every row, with or without a note, so that the list need not measure a thousand of them. */
export function lightRowHeight(typeScale: number): number {
  const {paddingTop, paddingBottom} = PADDING;
  if (typeScale >= largeType) {
    // The name has two lines, and so has the reason, below the slider.
    const reason = 2 * type.model.lineHeight * Math.min(typeScale, tightType);
    const foot = Math.max(30, type.digits.lineHeight * typeScale, reason);
    return paddingTop + 2 * type.name.lineHeight * typeScale + size.touch + foot + paddingBottom;
  }
  const words = Math.max(size.touch, WORDS * typeScale, REASON * typeScale - 2 * OVERLAP);
  return paddingTop + words + size.touch + paddingBottom;
}

const styles = StyleSheet.create({
  row: {paddingHorizontal: margin.card, ...PADDING},
  head: {flexDirection: 'row', alignItems: 'center', gap: space.s, minHeight: size.touch},
  words: {flex: 1},
  // Two lines of it, and the row stays as high as the others.
  reason: {marginVertical: -OVERLAP},
});
