import type {ReactNode} from 'react';
import {StyleSheet, View} from 'react-native';
import type {LightState} from '../../../common/lightState';
import {t} from '../../../configs/t';
import {colors, space} from '../../../shell/theme';
import {Dialog, Field, Level, Text} from '../../../shell/widgets';
import type {Standing} from './wishes';

const FULL = 100;
const MOST_DIGITS = 10;

interface ChannelRatioDialogProps {
  /** of the lamp, group or area */
  name: string;
  /** as it is, with what was asked for */
  state: LightState;
  running?: Standing<LightState>['running'];
  isDisabled?: boolean;
  /** text of the transition time, ms */
  transition: string;
  onTransition(text: string): void;
  /** `isStep`: one of several presses, of which the next may follow at once */
  onRatio(channel: number, value: number, isStep?: boolean): void;
  /** where the level can be set here too */
  onLevel?(value: number, isStep?: boolean): void;
  /** why there is nothing to share */
  hint?: string;
  onClose(): void;
  /** below everything else */
  children?: ReactNode;
}

/** The shares of the channels of a lamp, group or area. Changes show on the lamps at once. */
export const ChannelRatioDialog = (props: ChannelRatioDialogProps) => {
  const {name, state, running, isDisabled, transition, onTransition, onRatio, onLevel, hint, onClose, children} = props;
  const {isOn, level, ratios} = state;
  const face = isDisabled ? 'disabled' : isOn ? 'on' : 'off';
  const isAlone = ratios.length < 2;
  return (
    <Dialog visible title={t('ChannelRatio')} about={name} onClose={onClose}>
      {ratios.map((ratio, channel) => (
        <Level
          // biome-ignore lint/suspicious/noArrayIndexKey: a channel is known by its place alone
          key={channel}
          kind="titled"
          label={`${t('Channel')} ${channel + 1}`}
          value={isAlone ? FULL : ratio}
          face={isAlone ? 'disabled' : face}
          running={running?.ratios}
          onDone={(value, isStep) => onRatio(channel, value, isStep)}
        />
      ))}
      <View style={[styles.transition, ratios.length > 0 && styles.line]}>
        <Text kind="strong" style={styles.label}>
          {t('TransitionTime')}
        </Text>
        <View style={styles.time}>
          <Field
            label={t('TransitionTime')}
            placeholder=""
            value={transition}
            onChangeText={onTransition}
            inputMode="numeric"
            maxLength={MOST_DIGITS}
            style={styles.field}
          />
          <Text color="soft">ms</Text>
        </View>
      </View>
      {!!hint && (
        <Text kind="small" color="soft">
          {hint}
        </Text>
      )}
      {onLevel && (
        <View style={styles.line}>
          <Level
            kind="titled"
            label={t('Brightness')}
            value={level}
            face={face}
            running={running?.level}
            onDone={onLevel}
          />
        </View>
      )}
      {children}
    </Dialog>
  );
};

const styles = StyleSheet.create({
  line: {borderTopWidth: StyleSheet.hairlineWidth, borderTopColor: colors.line, paddingTop: space.m},
  // Words in large type stand above the field.
  transition: {flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', justifyContent: 'flex-end', gap: 10},
  label: {flexGrow: 1},
  time: {flexDirection: 'row', alignItems: 'center', gap: 10},
  field: {width: 120},
});
