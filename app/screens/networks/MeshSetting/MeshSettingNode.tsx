import {useRef} from 'react';
import {StyleSheet, View} from 'react-native';
import {t} from '../../../configs/t';
import {margin, space} from '../../../shell/theme';
import {Button, useLying} from '../../../shell/widgets';
import {MeshNodeList, type MeshNodeListInstance, type MeshNodeListProps} from '../../nodes';

/** Devices in reach, those of the mesh below or beside them; between the two they change sides. */
export const MeshSettingNode = ({navigation}: Pick<MeshNodeListProps, 'navigation'>) => {
  const claim = useRef<MeshNodeListInstance['config']>(undefined);
  const members = useRef<MeshNodeListInstance>(undefined);
  const isLying = useLying();
  const [add, remove] = isLying ? ['→', '←'] : ['↓', '↑'];
  return (
    <View style={[styles.page, isLying && styles.lying]}>
      <MeshNodeList
        navigation={navigation}
        setCfgCallback={(config) => {
          claim.current = config;
        }}
      />
      <View style={[styles.bar, isLying && styles.column]}>
        <Button kind="smallOnWall" label={`${t('AddToMyMesh')} ${add}`} onPress={() => void claim.current?.()} />
        <Button
          kind="smallOnWall"
          label={`${t('Remove')} ${remove}`}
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
  lying: {flexDirection: 'row'},
  bar: {flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center', gap: space.s, padding: margin.page},
  column: {flexDirection: 'column', flexWrap: 'nowrap', width: 150},
});
