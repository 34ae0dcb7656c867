import {StyleSheet, View} from 'react-native';
import type {LightState} from '../../../common/lightState';
import {t} from '../../../configs/t';
import type {PictureName} from '../../../images/pictures';
import {space} from '../../../shell/theme';
import {Button, Card, CardHead, Counts, Level, type LevelFace, StatusDot, Switch} from '../../../shell/widgets';
import type {Standing} from './wishes';

interface DimmingCardProps {
  picture: PictureName;
  name: string;
  /** as it is on record; `lowest` where its lamps differ: then `level` is the highest */
  state: LightState & {lowest?: number};
  standing?: Standing<LightState>;
  /** It shows as it was last: no lamp of it can be heard now, or all have been given up. */
  silence?: 'unheard' | 'offline';
  /** there is nothing to dim in it */
  isEmpty?: boolean;
  counts: Parameters<typeof Counts>[0]['counts'];
  onOpen(): void;
  onSwitch(isOn: boolean): void;
  /** `isStep`: one of several presses, of which the next may follow at once */
  onLevel(level: number, isStep?: boolean): void;
  onChannels(): void;
}

/** Lamps that are switched and dimmed as one: a group, or an area. */
export const DimmingCard = (props: DimmingCardProps) => {
  const {picture, name, state, standing, silence, isEmpty, counts, onOpen, onSwitch, onLevel, onChannels} = props;
  const {asked, running, failure} = standing ?? {};
  const {isOn, level} = {...state, ...asked};
  // Lamps that are being told differ for a moment.
  const lowest = isOn && asked?.level === undefined && !running?.isOn ? state.lowest : undefined;
  const face: LevelFace = isEmpty ? 'empty' : silence === 'offline' ? 'unheard' : isOn ? 'on' : 'off';
  return (
    <Card onPress={onOpen} style={styles.card}>
      <CardHead
        picture={picture}
        badge={!!failure && <StatusDot status="failed" />}
        name={name}
        note={failure || (silence === 'offline' ? t('DeviceOffline') : undefined)}
        noteColor={failure ? 'failureText' : undefined}
        onPress={onOpen}
        right={<Switch label={name} value={isOn} running={running?.isOn} offline={!!silence} onChange={onSwitch} />}
      />
      <Level label={name} value={level} lowest={lowest} face={face} running={running?.level} onDone={onLevel} />
      <View style={styles.foot}>
        <Counts counts={counts} />
        <Button kind="small" icon="tune-variant" label={t('Channel')} about={name} onPress={onChannels} />
      </View>
    </Card>
  );
};

const styles = StyleSheet.create({
  card: {paddingTop: space.s, paddingBottom: space.m},
  foot: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: space.s,
    marginTop: space.xs,
  },
});
