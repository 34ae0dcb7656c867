// Whom the home of the bus editions controls. The choice lies in the store, where other pages see it. On this page groups
// are told apart by their names. Somebody else may take away what is chosen: then nothing is, until the user chooses anew.

import {useEffect, useMemo, useRef} from 'react';
import {useSelector} from 'react-redux';
import {useActions} from '../../../cloud/actions';
import {isValid, nodesOf} from '../../../common/nodeStatus';
import type {MeshConfig, MeshGroup, MeshNode, ProgramList} from '../../../common/records';
import {allGroupOf, currentMesh, selectedGroup} from '../../../store/device/meshes';
import type {RootState} from '../../../store/rootReducer';

const listsOf = (group: MeshGroup | undefined): readonly ProgramList[] => group?.b_program_lists ?? [];
const partsOf = (group: MeshGroup | undefined) => listsOf(group)[0]?.b_program_parts ?? [];

function selectionIn(mesh: MeshConfig | undefined, group?: MeshGroup, node?: MeshNode) {
  const groups = mesh?.b_screen_groups ?? [];
  const nodes = nodesOf(mesh).filter(isValid);
  const addresses = new Set(partsOf(group).map(({a}) => a));
  return {
    groups,
    nodes,
    group,
    members: nodes.filter(({a}) => addresses.has(a)),
    /** The scenes of a single node are those that all have. */
    programs: listsOf(node && mesh ? allGroupOf(mesh) : group),
  };
}

/** `brightnessFound`: percent, of a group that has just been chosen. */
export function useSelection(brightnessFound: (percent: number) => void) {
  const actions = useActions();
  const mesh = useSelector(({device}: RootState) => currentMesh(device));
  const chosenNode = useSelector(({device}: RootState) => device.nodeSelected);
  const node = nodesOf(mesh).find((each) => isValid(each) && each.a === chosenNode?.a);
  const selected = useSelector(({device}: RootState) => selectedGroup(device));
  const hadGroup = useSelector(({device}: RootState) => !!device.meshGroupSelected);
  const sceneId = useSelector(({device}: RootState) => device.msceneIdSelected[device.lightStringType] ?? 0);
  const target = chosenNode && !node ? undefined : selected;
  const selection = useMemo(() => selectionIn(mesh, target, node), [mesh, target, node]);
  const {groups, group, programs} = selection;

  const chooseScene = (sceneIdSelected: number) => actions.saveScene({sceneIdSelected});
  const chooseGroup = (name: string) => {
    const chosen = groups.find((each) => each.name === name);
    if (!chosen) return;
    actions.selectMeshGroup(chosen);
    actions.selectMeshNode(undefined);
    chooseScene(0);
    const [part] = partsOf(chosen);
    if (part) brightnessFound(part.b);
  };

  // The page begins with a group, and whatever was chosen elsewhere begins anew.
  const hasBegun = useRef(false);
  // biome-ignore lint/correctness/useExhaustiveDependencies: when there are other groups
  useEffect(() => {
    if (!hasBegun.current || !hadGroup) chooseGroup((group ?? groups[0])?.name);
    hasBegun.current = true;
  }, [groups]);
  // The server may name the members of a group later than the group.
  const hasParts = partsOf(group).length > 0;
  // biome-ignore lint/correctness/useExhaustiveDependencies: the first ones alone
  useEffect(() => {
    if (hasParts) brightnessFound(partsOf(group)[0].b);
  }, [hasParts]);
  const isGone = !!programs.length && sceneId >= programs.length;
  // biome-ignore lint/correctness/useExhaustiveDependencies: once for each that is gone
  useEffect(() => {
    if (isGone) chooseScene(0);
  }, [isGone]);

  return {...selection, mesh, node, sceneId, chooseGroup, chooseScene};
}
