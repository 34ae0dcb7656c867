/*
 * Lets the user set the channel ratios and the transition time of one area. Each changed ratio
 * goes to the control at once, and what is drawn is the area record with the wishes still standing
 * laid over it. Closing stores the result through `keep`, but only if something was changed.
 */
import {useRef, useState} from 'react';
import {type LightState, stateOfGroup} from '../../../common/lightState';
import {t} from '../../../configs/t';
import {ActivityIndicatorModal} from '../../../shell/widgets';
import {ChannelRatioDialog} from '../shared/ChannelRatioDialog';
import {useTransitionField} from '../shared/transitionTime';
import {useStanding} from '../shared/useStanding';
import type {AreaCardProps} from './AreaCard';
import {type AreaControl, keyOfArea} from './areaControl';

export interface AreaDialogProps extends Pick<AreaCardProps, 'area' | 'wishes'> {
  control: Pick<AreaControl, 'adjust' | 'keep'>;
  onClose(): void;
}

/** The channels of one area. Changes go to the lamps as they are made, and are kept when it closes. */
export const AreaDialog = ({area, wishes, control, onClose}: AreaDialogProps) => {
  const key = keyOfArea(area);
  const {asked, running} = useStanding(wishes, key) ?? {};
  const state: LightState = {...stateOfGroup(area), ...asked};
  const transition = useTransitionField(state.transitionMs);
  const [isSaving, setSaving] = useState(false);
  const isChanged = useRef(false);

  const change = (channel: number, value: number, isStep?: boolean) => {
    // Presses come faster than the dialog is drawn.
    const {ratios} = {...stateOfGroup(area), ...wishes.of(key)?.asked};
    // Compared with what was asked last, not with what is drawn. An equal value sends nothing and
    // does not cause saving on close.
    if (value === ratios[channel]) return;
    isChanged.current = true;
    const next = ratios.map((ratio, place) => (place === channel ? value : ratio));
    control.adjust(area, {ratios: next, transitionMs: transition.ms}, isStep);
  };
  const close = async () => {
    // A second close during saving would otherwise store everything twice.
    if (isSaving) return;
    if (isChanged.current) {
      setSaving(true);
      await control.keep(area, transition.ms);
    }
    onClose();
  };

  return (
    <>
      <ChannelRatioDialog
        state={state}
        running={running}
        transition={transition.text}
        onTransition={(text) => {
          // A valid transition time sends no command of its own; it is only marked here, and
          // stored on closing.
          if (transition.onChange(text) !== undefined) isChanged.current = true;
        }}
        onRatio={change}
        onClose={close}
      />
      <ActivityIndicatorModal visible={isSaving} text={t('Saving')} />
    </>
  );
};
