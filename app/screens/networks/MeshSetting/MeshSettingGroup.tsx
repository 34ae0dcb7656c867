import {useRef, useState} from 'react';
import {StyleSheet, View} from 'react-native';
import {useSelector} from 'react-redux';
import {t} from '../../../configs/t';
import {margin, space} from '../../../shell/theme';
import {Button} from '../../../shell/widgets';
import {selectedGroup} from '../../../store/device/meshes';
import type {RootState} from '../../../store/rootReducer';
import {MeshNodeList, type MeshNodeListInstance, type MeshNodeListProps} from '../../nodes';
import {MeshGroupList} from './MeshGroupList';

/** Groups and their members above, and below all devices, which can join the group that is chosen. */
export const MeshSettingGroup = ({navigation}: Pick<MeshNodeListProps, 'navigation'>) => {
  const group = useSelector(({device}: RootState) => selectedGroup(device));
  const canJoin = !!group && !group.is_all_group;
  const [isLarge, setLarge] = useState(false);
  const add2Group = useRef<MeshNodeListInstance['add2Group']>(undefined);
  return (
    <View style={styles.page}>
      <View style={isLarge ? styles.large : styles.half}>
        <MeshGroupList navigation={navigation} isLarge={isLarge} onResize={() => setLarge(!isLarge)} />
      </View>
      {canJoin && (
        <View style={styles.half}>
          <MeshNodeList
            isClaimed
            navigation={navigation}
            setAdd2GroupCallback={(callback) => {
              add2Group.current = callback;
            }}
          />
          <View style={styles.button}>
            <Button label={`${t('AddToGroup')} ↑`} onPress={() => void add2Group.current?.()} />
          </View>
        </View>
      )}
    </View>
  );
};

const styles = StyleSheet.create({
  page: {flex: 1, paddingBottom: space.l},
  half: {flex: 1, minHeight: 0},
  large: {flex: 5, minHeight: 0},
  button: {alignItems: 'center', paddingTop: margin.page},
});
