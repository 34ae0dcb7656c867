import {useRef} from 'react';
import {type LightState, stateOfNode} from '../../../common/lightState';
import {isKnownOffline, isKnownOn} from '../../../common/onlineQueries';
import type {MeshNode} from '../../../common/records';
import {t} from '../../../configs/t';
import {Button} from '../../../shell/widgets';
import {ChannelRatioDialog} from '../shared/ChannelRatioDialog';
import {useTransitionField} from '../shared/transitionTime';
import {useStanding} from '../shared/useStanding';
import type {LightRowProps} from './LightRow';
import type {LightControl} from './lightControl';
import {useOnline} from './useOnline';

interface LightDialogProps extends Pick<LightRowProps, 'wishes' | 'isCloudCtrl'> {
  light: MeshNode;
  control: Pick<LightControl, 'adjust'>;
  /** `transitionMs` where something was changed */
  onClose(transitionMs?: number | null): void;
  onProperties(): void;
}

/** Everything that can be set on one light. Changes go to the lamp as they are made, and are kept when it closes. */
export const LightDialog = ({light, wishes, isCloudCtrl, control, onClose, onProperties}: LightDialogProps) => {
  const online = useOnline(light.m);
  const {asked, running} = useStanding(wishes, light.m) ?? {};
  const state: LightState = {...stateOfNode(light, isKnownOn(light, online) ?? true), ...asked};
  const transition = useTransitionField(state.transitionMs);
  const isChanged = useRef(false);

  const change = (changes: Partial<LightState>, isStep?: boolean) => {
    isChanged.current = true;
    control.adjust(light, {...changes, transitionMs: transition.ms}, isStep);
  };
  const close = () => onClose(isChanged.current ? transition.ms : undefined);
  const channels = light.c ?? state.ratios.length;
  const isAlone = channels === 1 || state.ratios.length === 1;

  return (
    <ChannelRatioDialog
      name={light.n}
      state={{...state, ratios: state.ratios.slice(0, channels)}}
      running={running}
      isDisabled={isCloudCtrl && isKnownOffline(online)}
      transition={transition.text}
      onTransition={(text) => {
        if (transition.onChange(text) !== undefined) isChanged.current = true;
      }}
      onRatio={(channel, value, isStep) => {
        const ratios = {...stateOfNode(light), ...wishes.of(light.m)?.asked}.ratios;
        change({ratios: ratios.map((ratio, place) => (place === channel ? value : ratio))}, isStep);
      }}
      onLevel={(level, isStep) => change({level}, isStep)}
      hint={
        isAlone
          ? `${t('ShouldBeMoreThan1Channel')}? ${t('PleaseLongPressTheDeviceToConfigInDeviceListPage')}`
          : undefined
      }
      onClose={close}
    >
      <Button
        kind="plain"
        label={t('Properties')}
        onPress={() => {
          close();
          onProperties();
        }}
      />
    </ChannelRatioDialog>
  );
};
