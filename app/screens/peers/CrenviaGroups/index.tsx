// The groups of the current mesh, and new ones on the buses of its gateways.

import {useRef, useState} from 'react';
import {StyleSheet, View} from 'react-native';
import {useSelector, useStore} from 'react-redux';
import {useActions} from '../../../cloud/actions';
import {peerGatewaysOf} from '../../../common/busNodes';
import type {MeshGroup} from '../../../common/records';
import {t} from '../../../configs/t';
import {drawerButton, type InNavigator} from '../../../shell/drawer/drawerButton';
import {groupGlyph} from '../../../shell/groupGlyphs';
import {margin} from '../../../shell/theme';
import {Screen} from '../../../shell/widgets';
import {ChoiceDialog} from '../../../shell/widgets/ChoiceDialog';
import {GroupRows} from '../../../shell/widgets/GroupRows';
import {currentMesh} from '../../../store/device/meshes';
import type {RootState} from '../../../store/rootReducer';
import {busItems, newBusGroup} from './newBusGroup';

const none: MeshGroup[] = [];

export const LayoutComponent = ({
  navigation,
}: {
  navigation: InNavigator & {navigate(route: 'Group', parameters: object): void};
}) => {
  const actions = useActions();
  const mesh = useSelector(({device}: RootState) => currentMesh(device));
  const driver = useSelector(({device}: RootState) => device.meshModule);
  const [isChoosing, setChoosing] = useState(false);
  const groups = mesh?.b_screen_groups ?? none;
  const {getState} = useStore<RootState>();
  /** The group that was selected before those that are opened here. */
  const former = useRef(getState().device.meshGroupSelected);
  const open = (name: string, select: () => void) => {
    const {meshGroupSelected: last} = getState().device;
    if (last?.name !== name) former.current = last;
    select();
    navigation.navigate('Group', {groupAfterDeletion: former.current});
  };
  const buses = busItems(peerGatewaysOf(mesh));

  const add = (place: number) => {
    const group = driver && newBusGroup(groups, buses[place], driver);
    if (!group) return actions.toast(t('NoAvailableGroupAddress'));
    setChoosing(false);
    open(group.name, () => actions.saveMeshGroup(group));
  };
  const ask = {onPress: () => setChoosing(true)};

  return (
    <Screen title={t('Groups')} left={drawerButton(navigation)} right={{text: t('Add'), ...ask}}>
      <View style={styles.list}>
        <GroupRows
          groups={groups.map((group) => ({
            key: group.name,
            name: group.name,
            icon: groupGlyph(group.location_image) ?? 'home-lightbulb-outline',
            group,
          }))}
          empty={{title: `${t('Groups')}: 0`, button: {label: t('Add'), ...ask}}}
          onPress={({group}) => open(group.name, () => actions.selectMeshGroup(group))}
        />
      </View>
      <ChoiceDialog
        visible={isChoosing}
        title={t('SelectOneBus')}
        empty={t('AddBusToGatewayFirst')}
        onClose={() => setChoosing(false)}
        options={buses.map(({name}, key) => ({key, label: name}))}
        onChoose={add}
      />
    </Screen>
  );
};

const styles = StyleSheet.create({list: {flex: 1, paddingTop: margin.page}});
