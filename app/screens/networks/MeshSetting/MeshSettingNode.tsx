import {useEffect, useRef, useState} from 'react';
import {StyleSheet, View} from 'react-native';
import {shallowEqual, useSelector} from 'react-redux';
import {t} from '../../../configs/t';
import {colors, margin, space} from '../../../shell/theme';
import {Button, ListFrame, Press, Text} from '../../../shell/widgets';
import type {RootState} from '../../../store/rootReducer';
import {viewOf} from '../../../store/view';
import {MeshNodeList, type MeshNodeListInstance, type MeshNodeListProps} from '../../nodes';

const sides = ['new', 'mine'] as const;
const titles = {new: 'NewDevices', mine: 'MyDevice'} as const;
const ways = {new: 'AddToMyMesh', mine: 'Remove'} as const;

const countsOf = (state: RootState) => {
  const {device, nodesFetched} = viewOf(state);
  return {new: device.meshUnclaimed.length, mine: nodesFetched.length};
};

/** The devices in reach that may join, and those of the mesh, which may leave it. Each list keeps its ticks. */
export const MeshSettingNode = ({navigation}: Pick<MeshNodeListProps, 'navigation'>) => {
  const counts = useSelector(countsOf, shallowEqual);
  const [side, choose] = useState<(typeof sides)[number]>(counts.mine ? 'mine' : 'new');
  const lists = useRef<Partial<Record<typeof side, MeshNodeListInstance>>>({});
  const [isRunning, setRunning] = useState(false);
  useEffect(() => {
    const {mine} = lists.current;
    const follow = () => setRunning(!!mine?.configing);
    follow();
    return mine?.subscribe(follow);
  }, []);

  const act = () => {
    if (side === 'new') void lists.current.new?.config();
    else lists.current.mine?.deleteNode({force: false});
  };
  return (
    <ListFrame
      head={
        <View role="tablist" style={styles.sides}>
          {sides.map((each) => (
            <Press
              key={each}
              role="tab"
              label={`${t(titles[each])}, ${counts[each]}`}
              aria-selected={each === side}
              onPress={() => choose(each)}
              style={[styles.side, each === side && styles.chosen]}
            >
              <Text kind={each === side ? 'heading' : 'body'} color={each === side ? 'barText' : 'barSoft'}>
                {`${t(titles[each])}  ${counts[each]}`}
              </Text>
            </Press>
          ))}
        </View>
      }
      foot={
        <View style={styles.foot}>
          <Button wide label={t(ways[side])} onPress={act} busy={isRunning} />
        </View>
      }
    >
      {sides.map((each) => (
        <View key={each} style={each === side ? styles.shown : styles.hidden}>
          <MeshNodeList
            isClaimed={each === 'mine'}
            navigation={navigation}
            noHeader
            topCheckAllBox
            refThis={(list) => {
              lists.current[each] = list;
            }}
          />
        </View>
      ))}
    </ListFrame>
  );
};

const styles = StyleSheet.create({
  sides: {flexDirection: 'row', flexWrap: 'wrap', columnGap: space.xl, paddingHorizontal: margin.page + space.s},
  side: {justifyContent: 'center', borderBottomWidth: 3, borderColor: 'transparent'},
  chosen: {borderColor: colors.barText},
  shown: {flex: 1, minHeight: 0},
  hidden: {display: 'none'},
  foot: {padding: margin.page},
});
