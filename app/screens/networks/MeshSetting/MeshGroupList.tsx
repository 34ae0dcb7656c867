/*
 * Shows the groups in a strip, the members of the chosen one below, and a dialog to add or edit a
 * group. The chosen group lives in the store, so strip, members and dialog all follow the same
 * selection, while the dialog and its draft are local. Removing members is done by the node list,
 * which hands up a function for it that the bar's button calls.
 */
import {useEffect, useMemo, useRef, useState} from 'react';
import {StyleSheet, View} from 'react-native';
import {shallowEqual, useSelector, useStore} from 'react-redux';
import {useActions} from '../../../cloud/actions';
import {getNodesInGroup} from '../../../common/groupQueries';
import type {MeshGroup} from '../../../common/records';
import {t} from '../../../configs/t';
import {groupGlyph} from '../../../shell/groupGlyphs';
import {margin, space} from '../../../shell/theme';
import {Button, IconButton} from '../../../shell/widgets';
import {GroupStrip} from '../../../shell/widgets/GroupStrip';
import type {RootState} from '../../../store/rootReducer';
import {viewOf} from '../../../store/view';
import {MeshNodeList, type MeshNodeListInstance, type MeshNodeListProps} from '../../nodes';
import {askToDeleteGroup, deleteGroup} from '../../scenes';
import {GroupDialog} from './GroupDialog';
import {addGroup, type GroupDraft, saveEditGroup} from './groupEdits';

/**
 * One shared array, because a new one on each call would never pass shallowEqual, and a mesh
 * without groups would redraw the list at every store change.
 */
const noGroups: readonly MeshGroup[] = [];
const empty: GroupDraft = {name: '', icon: ''};

const listState = (state: RootState) => {
  const {mesh, nodesFetched, groupSelected} = viewOf(state);
  return {groups: mesh?.b_screen_groups ?? noGroups, nodesFetched, group: groupSelected};
};

interface MeshGroupListProps extends Pick<MeshNodeListProps, 'navigation'> {
  /** The list of members has most of the page. */
  isLarge: boolean;
  /**
   * The parent owns the size: this only reports the press, and the new size comes back as isLarge.
   */
  onResize(): void;
}

/** The groups of the mesh side by side, and the members of the one that is chosen. */
export const MeshGroupList = ({navigation, isLarge, onResize}: MeshGroupListProps) => {
  const actions = useActions();
  const {getState} = useStore<RootState>();
  const {groups, group, nodesFetched} = useSelector(listState, shallowEqual);
  // Kept while group and nodes stay the same, so that the node list is not given a new array at
  // each letter typed in the dialog.
  const members = useMemo(() => getNodesInGroup({group, nodesFetched}), [group, nodesFetched]);
  const [dialog, setDialog] = useState<'new' | 'edit'>();
  // What was typed stays until it has been saved.
  const [draft, setDraft] = useState(empty);
  // Filled by the node list through its callback. A reference is enough, since only a press reads
  // it and nothing drawn depends on it.
  const del4Group = useRef<MeshNodeListInstance['del4Group']>(undefined);

  // biome-ignore lint/correctness/useExhaustiveDependencies: once, as the list appears
  useEffect(() => {
    // Starts with the first group, or with undefined if the mesh has none. Running this at each
    // change of the groups would throw the user's choice back to the first.
    actions.selectMeshGroup(groups[0]);
  }, []);

  // The group is selected first, because the dialog, saving and deleting all work on the selected
  // group and not on the one that was pressed.
  const edit = (chosen: MeshGroup) => {
    actions.selectMeshGroup(chosen);
    setDraft({name: chosen.name, icon: chosen.location_image ?? ''});
    setDialog('edit');
  };
  // For a draft that is done with, after saving or deleting. Closing the dialog by hand does not
  // come through here and so keeps the draft.
  const end = () => {
    setDraft(empty);
    setDialog(undefined);
  };
  const context = {getState, actions};
  const save = () => {
    // The trimmed copy goes only to the save; if that is refused, the field still shows the text
    // as it was typed.
    const trimmed = {...draft, name: draft.name.trim()};
    const isNew = dialog === 'new' || !group;
    // Both functions report success. On false the dialog stays open with its draft, so the user
    // can correct it.
    if (isNew ? addGroup(context, trimmed) : saveEditGroup(context, group, trimmed)) end();
  };

  return (
    <View style={styles.list}>
      <GroupStrip
        items={[
          {key: ' ', name: t('Add'), icon: 'plus', onPress: () => setDialog('new')},
          ...groups.map((each) => ({
            key: each.name,
            name: each.name,
            icon: groupGlyph(each.location_image) ?? 'home-lightbulb-outline',
            chosen: each === group,
            onPress: () => actions.selectMeshGroup(each),
            onLongPress: () => edit(each),
          })),
        ]}
      />
      <MeshNodeList
        isClaimed
        navigation={navigation}
        nodesInGroup={members}
        setDel4GroupCallback={(callback) => {
          del4Group.current = callback;
        }}
      />
      {group && !group.is_all_group && (
        <View style={styles.bar}>
          <Button kind="smallOnWall" label={t('Remove')} onPress={() => void del4Group.current?.()} />
          <IconButton
            icon={isLarge ? 'chevron-up' : 'chevron-down'}
            label={t('Device')}
            pressed={isLarge}
            color="barText"
            onPress={onResize}
          />
        </View>
      )}
      {dialog && (
        <GroupDialog
          group={dialog === 'edit' ? group : undefined}
          draft={draft}
          onChange={setDraft}
          onSave={save}
          onDelete={() => {
            if (!group) return;
            askToDeleteGroup(group, members, () => {
              // Runs only from the callback given to the question. The group is that of the render
              // in which delete was pressed, so a selection changed meanwhile does not redirect
              // the deletion.
              end();
              void deleteGroup(context, group);
            });
          }}
          onClose={() => setDialog(undefined)}
        />
      )}
    </View>
  );
};

const styles = StyleSheet.create({
  list: {flex: 1},
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.m,
    paddingHorizontal: margin.page,
  },
});
