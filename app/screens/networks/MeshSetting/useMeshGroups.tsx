/*
 * Gives the owner two pieces to place, a strip of groups and a dialog, which share one selection
 * and one draft. The selection lives in the store and the draft in local state. A long press
 * selects a group and fills the draft from it; saving passes the trimmed draft to addGroup or
 * saveEditGroup, and the dialog closes only if that gives true.
 */
import {useEffect, useState} from 'react';
import {shallowEqual, useSelector, useStore} from 'react-redux';
import {useActions} from '../../../cloud/actions';
import type {MeshGroup, MeshNode} from '../../../common/records';
import {t} from '../../../configs/t';
import {groupGlyph} from '../../../shell/groupGlyphs';
import {GroupStrip} from '../../../shell/widgets/GroupStrip';
import type {RootState} from '../../../store/rootReducer';
import {viewOf} from '../../../store/view';
import {askToDeleteGroup, deleteGroup} from '../../scenes';
import {GroupDialog} from './GroupDialog';
import {addGroup, type GroupDraft, saveEditGroup} from './groupEdits';

/**
 * One constant list, because shallowEqual compares groups by reference: a new [] at each call
 * would look like a change every time.
 */
const noGroups: readonly MeshGroup[] = [];
const empty: GroupDraft = {name: '', icon: ''};

const listState = (state: RootState) => {
  const {mesh, groupSelected} = viewOf(state);
  return {groups: mesh?.b_screen_groups ?? noGroups, group: groupSelected};
};

/** The groups of the mesh side by side, of which one is chosen, and the dialog in which one is made or changed. */
export function useMeshGroups(members: readonly MeshNode[]) {
  const actions = useActions();
  const {getState} = useStore<RootState>();
  const {groups, group} = useSelector(listState, shallowEqual);
  const [dialog, setDialog] = useState<'new' | 'edit'>();
  // What was typed stays until it has been saved.
  const [draft, setDraft] = useState(empty);

  // biome-ignore lint/correctness/useExhaustiveDependencies: once, as the list appears
  useEffect(() => {
    // With no groups this selects undefined, so no earlier selection is carried into the list.
    actions.selectMeshGroup(groups[0]);
  }, []);

  const edit = (chosen: MeshGroup) => {
    // The dialog and save both work on the selected group, so it has to be selected before the
    // dialog opens.
    actions.selectMeshGroup(chosen);
    setDraft({name: chosen.name, icon: chosen.location_image ?? ''});
    setDialog('edit');
  };
  // This clears the draft, whereas onClose hides the dialog and leaves the draft as typed.
  const end = () => {
    setDraft(empty);
    setDialog(undefined);
  };
  const context = {getState, actions};
  const save = () => {
    const trimmed = {...draft, name: draft.name.trim()};
    // Without a selected group there is nothing to edit, so the draft is then added as a new one.
    // " Hedge " is saved as "Hedge".
    const isNew = dialog === 'new' || !group;
    if (isNew ? addGroup(context, trimmed) : saveEditGroup(context, group, trimmed)) end();
  };

  return {
    strip: (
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
    ),
    dialog: dialog && (
      <GroupDialog
        group={dialog === 'edit' ? group : undefined}
        draft={draft}
        onChange={setDraft}
        onSave={save}
        onDelete={() => {
          // The group is held from here on, so the one asked about is the one deleted. The dialog
          // ends first, and the deletion runs on without being awaited.
          if (!group) return;
          askToDeleteGroup(group, members, () => {
            end();
            void deleteGroup(context, group);
          });
        }}
        onClose={() => setDialog(undefined)}
      />
    ),
  };
}
