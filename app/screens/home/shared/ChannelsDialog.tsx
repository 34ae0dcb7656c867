import {useRef} from 'react';
import type {LightState} from '../../../common/lightState';
import {t} from '../../../configs/t';
import {say} from '../../../utils/say';
import {ChannelRatioDialog} from './ChannelRatioDialog';
import {withinSum} from './sumLimit';
import {useTransitionField} from './transitionTime';
import {useStanding} from './useStanding';
import type {Wishes} from './wishes';

interface ChannelsDialogProps {
  name: string;
  /** as it is on record */
  known: LightState;
  wishes: Wishes<LightState>;
  wishKey: string;
  /** percent that all channels may have together */
  limit?: number;
  adjust(changes: Pick<LightState, 'ratios' | 'transitionMs'>, isStep?: boolean): void;
  /** `transitionMs` where something was changed */
  onClose(transitionMs?: number | null): void;
}

/** The channels of one group or area. Changes go to the lamps as they are made, and are to be kept when it closes. */
export const ChannelsDialog = (props: ChannelsDialogProps) => {
  const {name, known, wishes, wishKey, limit = Number.POSITIVE_INFINITY, adjust, onClose} = props;
  const {asked, running} = useStanding(wishes, wishKey) ?? {};
  const state = {...known, ...asked};
  const transition = useTransitionField(state.transitionMs);
  const isChanged = useRef(false);

  const change = (channel: number, wanted: number, isStep?: boolean) => {
    // Presses come faster than the dialog is drawn.
    const {ratios} = {...known, ...wishes.of(wishKey)?.asked};
    const value = withinSum(ratios, channel, wanted, limit);
    if (value !== ratios[channel]) {
      isChanged.current = true;
      const next = ratios.map((ratio, place) => (place === channel ? value : ratio));
      adjust({ratios: next, transitionMs: transition.ms}, isStep);
    }
    // After what the command has to say: this tells why the knob is not where the finger left it.
    if (value !== wanted) say(`${t('PercentSumCanNotExceed')} ${limit}%`);
  };

  return (
    <ChannelRatioDialog
      name={name}
      state={state}
      running={running}
      transition={transition.text}
      onTransition={(text) => {
        if (transition.onChange(text) !== undefined) isChanged.current = true;
      }}
      onRatio={change}
      onClose={() => onClose(isChanged.current ? transition.ms : undefined)}
    />
  );
};
