// The groups of the current mesh; each opens in the editor, and so does a new one.

import {useEffect} from 'react';
import {shallowEqual, useSelector, useStore} from 'react-redux';
import {useActions} from '../../../cloud/actions';
import {shareNewGroup} from '../../../cloud/vorenta/uploadGroup';
import type {MeshGroup} from '../../../common/records';
import {saveNewGroup} from '../../../common/saveNewGroup';
import {config} from '../../../configs/config';
import {t} from '../../../configs/t';
import {groupIcon} from '../../../shell/groupGlyphs';
import {Screen} from '../../../shell/widgets';
import {GroupRows} from '../../../shell/widgets/GroupRows';
import type {RootState} from '../../../store/rootReducer';
import {viewOf} from '../../../store/view';
import {useBackedSelection} from '../shared/backedSelection';

const listState = (state: RootState) => {
  const {mesh, isCloudLogin} = viewOf(state);
  return {groups: mesh?.b_screen_groups ?? noGroups, isCloudLogin};
};
const noGroups: readonly MeshGroup[] = [];

interface GroupsProps {
  navigation: {
    navigate(route: string, parameters?: object): void;
    goBack(): void;
    /** where the edition has a side panel */
    toggleDrawer?(): void;
  };
}

export const LayoutComponent = ({navigation}: GroupsProps) => {
  const actions = useActions();
  const {getState} = useStore<RootState>();
  const {groups, isCloudLogin} = useSelector(listState, shallowEqual);
  const backed = useBackedSelection();
  useEffect(() => {
    if (isCloudLogin) actions.updateDisGroup({});
  }, [actions, isCloudLogin]);

  const edit = () => navigation.navigate('Group', backed);
  const add = () => {
    const {meshModule} = getState().device;
    if (meshModule && saveNewGroup({actions, config, groupsFetched: groups, meshModule})) {
      shareNewGroup(actions, getState());
    }
    edit();
  };
  const {toggleDrawer} = navigation;
  return (
    <Screen
      title={t('Groups')}
      left={toggleDrawer && {image: 'menu', label: t('Set'), onPress: toggleDrawer}}
      onBack={navigation.goBack}
      right={{text: t('Add'), onPress: add}}
    >
      <GroupRows
        groups={groups.map((group) => ({key: group.name, name: group.name, icon: groupIcon(group), isOwn: !group.id}))}
        empty={{picture: 'man-add-mesh', title: t('PleaseAddDevicesFirst')}}
        onPress={({name}) => {
          actions.selectMeshGroup(groups.find((group) => group.name === name));
          edit();
        }}
      />
    </Screen>
  );
};
