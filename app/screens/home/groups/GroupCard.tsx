/*
 * Draws one group as a card for switching and dimming, and offers a hook that tells how a group
 * shines. Under cloud control the counts and the state come from the group's own record; otherwise
 * they are worked out from the current mesh in the store. The card keeps no state itself: its
 * presses go out through control, and how they stand is looked up in wishes.
 */
import {memo} from 'react';
import {shallowEqual, useSelector} from 'react-redux';
import {type LightState, stateOfGroup} from '../../../common/lightState';
import type {MeshGroup} from '../../../common/records';
import {t} from '../../../configs/t';
import {currentMesh} from '../../../store/device/meshes';
import {countOfGroup} from '../../../store/groupCount';
import type {RootState} from '../../../store/rootReducer';
import {DimmingCard} from '../shared/DimmingCard';
import {useStanding} from '../shared/useStanding';
import type {Wishes} from '../shared/wishes';
import type {GroupControl} from './groupControl';
import {keyOfGroup} from './groupsShown';
import {localMembers} from './localMembers';
import {type Shine, shineOf, silenceOf} from './shine';

interface GroupCardProps {
  group: MeshGroup;
  wishes: Wishes<LightState>;
  control: Pick<GroupControl, 'switchTo' | 'dim'>;
  /** then the server tells how they are, and counts the members */
  isCloudCtrl: boolean;
  /** the editor of the group */
  onOpen(group: MeshGroup): void;
  /**
   * Like onOpen it is handed the group, so one function can serve a whole list; a new closure at
   * each draw would undo the memo below.
   */
  onChannels(group: MeshGroup): void;
}

/** Members in the current mesh; not asked for where the server counts them. */
const useLocalCount = (group: MeshGroup, isCloudCtrl: boolean) =>
  useSelector(({device}: RootState) => (isCloudCtrl ? 0 : localMembers(group, currentMesh(device)).length));

/** The server tells how a group shines; else its lamps do. */
export const useGroupState = (group: MeshGroup | undefined, isCloudCtrl: boolean): LightState & Shine => ({
  ...stateOfGroup(group ?? {}),
  ...useSelector(
    ({device}: RootState) => (group && !isCloudCtrl ? shineOf(group, currentMesh(device), device) : undefined),
    shallowEqual,
  ),
});

/** Draws itself again when its own group changes, and for no other. */
export const GroupCard = memo((props: GroupCardProps) => {
  const {group, wishes, control, isCloudCtrl, onOpen, onChannels} = props;
  const {name, totalCnt = 0, onlineCnt = 0, faultyCnt = 0} = group;
  // Stays 0 under cloud control, where neither the total nor the counts use it.
  const count = useLocalCount(group, isCloudCtrl);
  const total = useSelector((state: RootState) => (isCloudCtrl ? totalCnt : countOfGroup(state, group, count)));
  const silence = useSelector(({device}: RootState) =>
    isCloudCtrl ? undefined : silenceOf(group, currentMesh(device), device),
  );
  // Two hooks run inside this JSX, so an early return above it would change the order of hooks
  // between draws, which React forbids.
  return (
    <DimmingCard
      picture="group"
      name={name}
      state={useGroupState(group, isCloudCtrl)}
      standing={useStanding(wishes, keyOfGroup(group))}
      silence={silence}
      counts={
        isCloudCtrl
          ? [
              {label: t('All'), value: total},
              {label: t('Online'), value: onlineCnt},
              {label: t('Fault'), value: faultyCnt, color: 'failure'},
            ]
          : [
              {label: t('All'), value: total},
              {label: t('CurrentMesh'), value: count},
            ]
      }
      onOpen={() => onOpen(group)}
      onSwitch={(isOn) => control.switchTo(group, isOn)}
      onLevel={(level, isStep) => control.dim(group, level, isStep)}
      onChannels={() => onChannels(group)}
    />
  );
});
