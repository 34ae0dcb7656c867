import {useRef} from 'react';
import {type LightState, stateOfGroup} from '../../../common/lightState';
import {t} from '../../../configs/t';
import {say} from '../../../utils/say';
import {ChannelRatioDialog} from '../shared/ChannelRatioDialog';
import {useTransitionField} from '../shared/transitionTime';
import {useStanding} from '../shared/useStanding';
import {type GroupCardProps, useGroupOn} from './GroupCard';
import type {GroupControl} from './groupControl';
import {keyOfGroup} from './groupsShown';
import {sumLimitOf, withinSum} from './sumLimit';

export interface GroupDialogProps extends Pick<GroupCardProps, 'group' | 'wishes' | 'isCloudCtrl'> {
  control: Pick<GroupControl, 'adjust' | 'keep'>;
  onClose(): void;
}

/** The channels of one group. Changes go to the lamps as they are made, and are kept when it closes. */
export const GroupDialog = ({group, wishes, isCloudCtrl, control, onClose}: GroupDialogProps) => {
  const key = keyOfGroup(group);
  const {asked, running} = useStanding(wishes, key) ?? {};
  const state: LightState = {...stateOfGroup(group), isOn: useGroupOn(group, isCloudCtrl), ...asked};
  const transition = useTransitionField(state.transitionMs);
  const isChanged = useRef(false);

  const change = (channel: number, wanted: number, isStep?: boolean) => {
    // Presses come faster than the dialog is drawn.
    const {ratios} = {...stateOfGroup(group), ...wishes.of(key)?.asked};
    const limit = sumLimitOf(group, isCloudCtrl);
    const value = withinSum(ratios, channel, wanted, limit);
    if (value !== ratios[channel]) {
      isChanged.current = true;
      const next = ratios.map((ratio, place) => (place === channel ? value : ratio));
      control.adjust(group, {ratios: next, transitionMs: transition.ms}, isStep);
    }
    // After what the command has to say: this tells why the knob is not where the finger left it.
    if (value !== wanted) say(`${t('PercentSumCanNotExceed')} ${limit}%`);
  };

  return (
    <ChannelRatioDialog
      state={state}
      running={running}
      transition={transition.text}
      onTransition={(text) => {
        if (transition.onChange(text) !== undefined) isChanged.current = true;
      }}
      onRatio={change}
      onClose={() => {
        onClose();
        if (isChanged.current) void control.keep(group, transition.ms);
      }}
    />
  );
};
