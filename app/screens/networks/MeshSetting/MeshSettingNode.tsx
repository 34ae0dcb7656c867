import {useRef} from 'react';
import {StyleSheet, View} from 'react-native';
import {t} from '../../../configs/t';
import {margin, space} from '../../../shell/theme';
import {Button} from '../../../shell/widgets';
import {MeshNodeList, type MeshNodeListInstance, type MeshNodeListProps} from '../../nodes';

/** Devices in reach above, those of the mesh below; between them they change sides. */
export const MeshSettingNode = ({navigation}: Pick<MeshNodeListProps, 'navigation'>) => {
  const claim = useRef<MeshNodeListInstance['config']>(undefined);
  const members = useRef<MeshNodeListInstance>(undefined);
  return (
    <View style={styles.page}>
      <MeshNodeList
        navigation={navigation}
        setCfgCallback={(config) => {
          claim.current = config;
        }}
      />
      <View style={styles.bar}>
        <Button kind="smallOnWall" label={`${t('AddToMyMesh')} ↓`} onPress={() => void claim.current?.()} />
        <Button
          kind="smallOnWall"
          label={`${t('Remove')} ↑`}
          onPress={() => members.current?.deleteNode({force: false})}
        />
      </View>
      <MeshNodeList
        isClaimed
        navigation={navigation}
        refThis={(list) => {
          members.current = list;
        }}
      />
    </View>
  );
};

const styles = StyleSheet.create({
  page: {flex: 1, paddingBottom: space.l},
  bar: {flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center', gap: space.s, padding: margin.page},
});
