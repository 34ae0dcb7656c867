/*
 * Draws two device lists in one frame, a switch above them and one button below. Counts from the
 * store label the switch and decide whether the button is there, while the refs that the lists
 * hand up carry a press of the button to the list on view. Both lists stay mounted, and the one
 * not chosen is merely left out of the layout.
 */
import {useEffect, useRef, useState} from 'react';
import {StyleSheet, View} from 'react-native';
import {shallowEqual, useSelector} from 'react-redux';
import {t} from '../../../configs/t';
import {margin} from '../../../shell/theme';
import {Button, ListFrame} from '../../../shell/widgets';
import type {RootState} from '../../../store/rootReducer';
import {viewOf} from '../../../store/view';
import {MeshNodeList, type MeshNodeListInstance, type MeshNodeListProps} from '../../nodes';
import {Sides} from './Sides';

const sides = ['new', 'mine'] as const;
const titles = {new: 'NewDevices', mine: 'MyDevice'} as const;
const ways = {new: 'AddToMyMesh', mine: 'Remove'} as const;

const countsOf = (state: RootState) => {
  const {device, nodesFetched} = viewOf(state);
  return {new: device.meshUnclaimed.length, mine: nodesFetched.length};
};

/** The devices in reach that may join, and those of the mesh, which may leave it. Each list keeps its ticks. */
export const MeshSettingNode = ({navigation}: Pick<MeshNodeListProps, 'navigation'>) => {
  // countsOf builds a new object at each call, so without shallowEqual every change of the store
  // would redraw the page.
  const counts = useSelector(countsOf, shallowEqual);
  // The counts decide only at the first render: with 3 nodes fetched the page opens on "mine",
  // with 0 on "new". Later counts do not move the user.
  const [side, choose] = useState<(typeof sides)[number]>(counts.mine ? 'mine' : 'new');
  const lists = useRef<Partial<Record<typeof side, MeshNodeListInstance>>>({});
  const [isRunning, setRunning] = useState(false);
  useEffect(() => {
    // Refs are filled before effects run, so the list is there already. Its state is read once
    // before subscribing, to show a run that has begun earlier.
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
        <Sides
          sides={sides.map((key) => ({key, title: t(titles[key]), count: counts[key]}))}
          chosen={side}
          onChoose={(key) => choose(key)}
        />
      }
      foot={
        (counts[side] > 0 || isRunning) && (
          <View style={styles.foot}>
            <Button wide label={t(ways[side])} onPress={act} busy={isRunning} />
          </View>
        )
      }
    >
      {sides.map((each) => (
        <View key={each} style={each === side ? styles.shown : styles.hidden}>
          <MeshNodeList
            isClaimed={each === 'mine'}
            navigation={navigation}
            noHeader
            isPage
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
  shown: {flex: 1, minHeight: 0},
  hidden: {display: 'none'},
  foot: {padding: margin.page},
});
