/*
 * Draws one area as a dimming card and turns what the user does on it into calls for that area.
 * The state shown comes from the area record, while the standing of its commands comes from the
 * shared wishes under the area's key. Switching and dimming go to the control; opening and
 * channels go back to the page.
 */
import {memo} from 'react';
import type {AreaRecord} from '../../../common/cloudRecords';
import {type LightState, stateOfGroup} from '../../../common/lightState';
import {t} from '../../../configs/t';
import {DimmingCard} from '../shared/DimmingCard';
import {useStanding} from '../shared/useStanding';
import type {Wishes} from '../shared/wishes';
import {type AreaControl, keyOfArea} from './areaControl';

interface AreaCardProps {
  area: AreaRecord;
  wishes: Wishes<LightState>;
  control: Pick<AreaControl, 'switchTo' | 'dim'>;
  /** its groups */
  onOpen(area: AreaRecord): void;
  onChannels(area: AreaRecord): void;
}

/**
 * `memo` helps only while the callbacks stay the same, which is why they receive the area instead
 * of being made for each card.
 */
export const AreaCard = memo(({area, wishes, control, onOpen, onChannels}: AreaCardProps) => {
  const count = area.groups?.length ?? 0;
  return (
    <DimmingCard
      picture="area"
      name={area.name ?? ''}
      state={stateOfGroup(area)}
      standing={useStanding(wishes, keyOfArea(area))}
      isEmpty={!count}
      counts={[{label: t('GroupAmount'), value: count}]}
      onOpen={() => onOpen(area)}
      onSwitch={(isOn) => control.switchTo(area, isOn)}
      onLevel={(level, isStep) => control.dim(area, level, isStep)}
      onChannels={() => onChannels(area)}
    />
  );
});
