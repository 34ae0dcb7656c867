/*
 * Writes a brightness or colour change into the edited scene for the ticked nodes, going through
 * the groups of the mesh and saving those that came out different. Unchanged groups are recognised
 * by identity, so the helpers must hand back the same object when nothing was replaced.
 */
import type {MeshGroup, ProgramPart} from '../../../common/records';
import {changeFirst, mapKeep, put} from '../../../store/device/keep';
import {wholeHsv} from '../../../utils/colors';
import type {ListContext} from '../list/context';
import type {MeshNodeListInstance} from '../list/types';

type Change = Parameters<MeshNodeListInstance['setProgramPart']>[0];

/**
 * A brightness change sets `b` alone and leaves hue and saturation; a colour sets all three.
 */
const fieldsOf = (change: Change): Partial<ProgramPart> => {
  if ('brightness' in change) return {b: change.brightness};
  const {hue: h, saturation: s, value: b} = wholeHsv(change.color);
  return {h, s, b};
};

/** The scene that is being edited shows the selected nodes so, in whichever groups they are. */
export function setProgramPart(context: ListContext, change: Change): void {
  const {view, props, actions} = context;
  const scene = props().program?.b_program_parts[0]?.m;
  // A program without parts names no scene, so nothing is saved.
  if (scene === undefined) return;
  const chosen = new Set(context.selected().map(({a}) => a));
  const fields = fieldsOf(change);
  const heldName = context.group()?.name;

  const changed = (group: MeshGroup) =>
    put(
      group,
      'b_program_lists',
      changeFirst(
        group.b_program_lists,
        ({b_program_parts: parts}) => parts[0]?.m === scene,
        (list) =>
          put(
            list,
            'b_program_parts',
            mapKeep(list.b_program_parts, (part) => (chosen.has(part.a) ? {...part, ...fields} : part)),
          ),
      ),
    );
  for (const group of view().mesh?.b_screen_groups ?? []) {
    const next = changed(group);
    // The flag is false just for a group with the name of the list's own group.
    if (next !== group) actions.saveMeshGroup(next, group.name !== heldName);
  }
}
