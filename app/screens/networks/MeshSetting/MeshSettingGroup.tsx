/*
 * Shows the strip of groups and, below it, either the members of the chosen group or all devices
 * that can be added to it. Both node lists hand up their own action, and the button at the foot
 * calls the one of the side in view. The chosen group comes from the store, whereas the side is
 * local and gives way when the group cannot be joined.
 */
import {useMemo, useRef, useState} from 'react';
import {StyleSheet, View} from 'react-native';
import {shallowEqual, useSelector} from 'react-redux';
import {getNodesInGroup} from '../../../common/groupQueries';
import {t} from '../../../configs/t';
import {margin, space} from '../../../shell/theme';
import {Button, ListFrame} from '../../../shell/widgets';
import type {RootState} from '../../../store/rootReducer';
import {viewOf} from '../../../store/view';
import {MeshNodeList, type MeshNodeListInstance, type MeshNodeListProps} from '../../nodes';
import {Sides} from './Sides';
import {useMeshGroups} from './useMeshGroups';

const listState = (state: RootState) => {
  const {nodesFetched, groupSelected} = viewOf(state);
  return {nodesFetched, group: groupSelected};
};

/** The groups, and of the chosen one its members, or all devices, which can join it. */
export const MeshSettingGroup = ({navigation}: Pick<MeshNodeListProps, 'navigation'>) => {
  const {group, nodesFetched} = useSelector(listState, shallowEqual);
  const members = useMemo(() => getNodesInGroup({group, nodesFetched}), [group, nodesFetched]);
  const groups = useMeshGroups(members);
  // Without a chosen group, or with the group of all, there is no devices side and no foot, since
  // nobody can be added or removed.
  const canJoin = !!group && !group.is_all_group;
  const [chosen, choose] = useState<'members' | 'devices'>('members');
  // The user's choice is overruled, not reset. With devices chosen, a change to the group of all
  // shows the members; back at an ordinary group, the devices are in view again.
  const side = canJoin ? chosen : 'members';
  // Each list has its own reference, because both can be mounted at once. The foot reads them when
  // pressed, and the optional call does nothing as long as a list has not handed up its function.
  const del4Group = useRef<MeshNodeListInstance['del4Group']>(undefined);
  const add2Group = useRef<MeshNodeListInstance['add2Group']>(undefined);
  // The side out of view is hidden, not unmounted, so its list keeps its state when the user
  // switches back and forth. The devices list does go away once the group cannot be joined.
  const look = (each: typeof side) => (each === side ? styles.shown : styles.hidden);
  const list = {isClaimed: true, noHeader: true, topCheckAllBox: true, navigation};
  return (
    <ListFrame
      head={
        <>
          {groups.strip}
          <Sides
            sides={[
              {key: 'members', title: t('GroupMember'), count: members.length},
              ...(canJoin ? [{key: 'devices', title: t('MyDevice'), count: nodesFetched.length} as const] : []),
            ]}
            chosen={side}
            onChoose={(key) => choose(key)}
          />
        </>
      }
      foot={
        canJoin && (
          <View style={styles.foot}>
            {side === 'members' && !members.length ? (
              // Who has just made a group wants somebody in it.
              <Button wide label={t('AddDevices')} onPress={() => choose('devices')} />
            ) : side === 'members' ? (
              <Button wide label={t('Remove')} onPress={() => void del4Group.current?.()} />
            ) : (
              <Button wide label={t('AddToGroup')} onPress={() => void add2Group.current?.()} />
            )}
          </View>
        )
      }
    >
      <View style={look('members')}>
        <MeshNodeList
          {...list}
          nodesInGroup={members}
          // Nobody leaves the group of all.
          noCheckBox={!canJoin}
          setDel4GroupCallback={(callback) => {
            del4Group.current = callback;
          }}
        />
      </View>
      {canJoin && (
        <View style={look('devices')}>
          <MeshNodeList
            {...list}
            setAdd2GroupCallback={(callback) => {
              add2Group.current = callback;
            }}
          />
        </View>
      )}
      {groups.dialog}
    </ListFrame>
  );
};

/**
 * The minHeight of 0 lets the shown list shrink to the room between head and foot, where a flex
 * item on the web would otherwise keep the height of its content.
 */
const styles = StyleSheet.create({
  shown: {flex: 1, minHeight: 0},
  hidden: {display: 'none'},
  foot: {paddingHorizontal: margin.page, paddingVertical: space.s},
});
