import {memo} from 'react';
import {StyleSheet, View} from 'react-native';
import {useSelector} from 'react-redux';
import {getNodesInGroup} from '../../../common/groupQueries';
import {type LightState, stateOfGroup} from '../../../common/lightState';
import {isValid, nodesOf} from '../../../common/nodeStatus';
import type {MeshGroup} from '../../../common/records';
import {t} from '../../../configs/t';
import {space} from '../../../shell/theme';
import {Button, Card, CardHead, Counts, Level, StatusDot, Switch} from '../../../shell/widgets';
import {currentMesh} from '../../../store/device/meshes';
import type {RootState} from '../../../store/rootReducer';
import {useStanding} from '../shared/useStanding';
import type {Wishes} from '../shared/wishes';
import type {GroupControl} from './control';
import {keyOfGroup} from './groupsShown';

export interface GroupCardProps {
  group: MeshGroup;
  wishes: Wishes<LightState>;
  control: Pick<GroupControl, 'switchTo' | 'dim'>;
  /** then the server counts the members */
  isCloudCtrl: boolean;
  /** the editor of the group */
  onOpen(group: MeshGroup): void;
  onChannels(group: MeshGroup): void;
}

/** Members in the current mesh; not asked for where the server counts them. */
const useLocalCount = (group: MeshGroup, isCloudCtrl: boolean) =>
  useSelector(({device}: RootState) =>
    isCloudCtrl ? 0 : getNodesInGroup({group, nodesFetched: nodesOf(currentMesh(device)).filter(isValid)}).length,
  );

/** Draws itself again when its own group changes, and for no other. */
export const GroupCard = memo(({group, wishes, control, isCloudCtrl, onOpen, onChannels}: GroupCardProps) => {
  const {name, totalCnt = 0, onlineCnt = 0, faultyCnt = 0} = group;
  const count = useLocalCount(group, isCloudCtrl);
  const {asked, running, failure} = useStanding(wishes, keyOfGroup(group)) ?? {};
  const {isOn, level} = {...stateOfGroup(group), ...asked};
  const open = () => onOpen(group);

  return (
    <Card onPress={open} style={styles.card}>
      <CardHead
        picture="group"
        badge={!!failure && <StatusDot status="failed" />}
        name={name}
        note={failure}
        noteColor="failureText"
        onPress={open}
        right={
          <Switch
            label={name}
            value={isOn}
            running={running?.isOn}
            onChange={(value) => control.switchTo(group, value)}
          />
        }
      />
      <Level
        label={name}
        value={level}
        face={isOn ? 'on' : 'off'}
        running={running?.level}
        onDone={(value, isStep) => control.dim(group, value, isStep)}
      />
      <View style={styles.foot}>
        <Counts
          counts={
            isCloudCtrl
              ? [
                  {label: t('All'), value: totalCnt},
                  {label: t('Online'), value: onlineCnt},
                  {label: t('Fault'), value: faultyCnt, color: 'failure'},
                ]
              : [
                  {label: t('All'), value: count},
                  {label: t('CurrentMesh'), value: count},
                ]
          }
        />
        <Button kind="small" icon="tune-variant" label={t('Channel')} onPress={() => onChannels(group)} />
      </View>
    </Card>
  );
});

const styles = StyleSheet.create({
  card: {paddingTop: space.s, paddingBottom: space.m},
  foot: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: space.s,
    marginTop: space.xs,
  },
});
