// Where the strings of a group hang: boxes in a picture that is measured in bulbs.

import {useState} from 'react';
import {useStore} from 'react-redux';
import {useActions} from '../../../cloud/actions';
import {type CascadeLayout2d, getCascadeLayout2d, getMovedProgramParts} from '../../../common/groupLayout';
import {findSameGroup, getNodesInGroup} from '../../../common/groupQueries';
import type {MeshGroup, MeshNode, ProgramPart} from '../../../common/records';
import {config} from '../../../configs/config';
import {cascadeSwitch} from '../../../effects/cascade';
import {replaceAt} from '../../../store/device/keep';
import type {RootState} from '../../../store/rootReducer';
import {viewOf} from '../../../store/view';

export interface Dropped {
  node: MeshNode;
  gestureState: {dx: number; dy: number};
  /** in bulbs */
  bounds: {left: number; top: number};
}

export function useCascade(group: MeshGroup) {
  const actions = useActions();
  const {getState} = useStore<RootState>();

  const layoutOf = (program_parts: readonly ProgramPart[], nodes: readonly MeshNode[]) =>
    getCascadeLayout2d({
      program_parts,
      nodes,
      bulbsShape: getState().device.bulbsShape,
      defaultNodeWidth: config.shapeBulbsWidth,
      defaultNodeHeight: config.shapeBulbsWidth,
    });
  const present = () => findSameGroup(viewOf(getState()).mesh?.b_screen_groups, group) ?? group;
  /** Nodes that are no longer valid have no place in the picture. */
  const storedLayout = () => {
    const now = present();
    const nodes = getNodesInGroup({group: now, nodesFetched: viewOf(getState()).nodesFetched});
    const addresses = new Set(nodes.map(({a}) => a));
    const parts = now.b_program_lists[0]?.b_program_parts ?? [];
    return layoutOf(
      parts.filter(({a}) => addresses.has(a)),
      nodes.filter(({a}) => parts.some((part) => part.a === a)),
    );
  };

  const [isOn, setOn] = useState(!!group.is_cascaded);
  const [layout, setLayout] = useState<CascadeLayout2d>(storedLayout);
  const [isSaving, setSaving] = useState(false);

  /** Gives true when the strings are as asked for. The layout is kept in any case. */
  async function saveCascadeLayout(toOn: boolean): Promise<boolean> {
    const {device, mesh} = viewOf(getState());
    const {meshModule, meshOnline: nodesOnline} = device;
    if (!meshModule) return false;
    const wasCascaded = !!present().is_cascaded;
    const layout2d = layoutOf(layout.program_parts, layout.nodes);
    setSaving(true);
    const done = await cascadeSwitch({
      actions,
      groupsFetched: mesh?.b_screen_groups ?? [],
      groupSelected: present(),
      meshModule,
      nodesOnline,
      toOn,
      notSetNodeGroupAddr: meshModule.useAddressesInsteadOfGroup,
      nodes: layout2d.nodes,
      layout2d,
    });
    const stored = present();
    const [members] = stored.b_program_lists;
    const placeOf = new Map(layout2d.program_parts.map((part) => [part.a, part]));
    // Whoever has joined or left meanwhile stays so.
    const placed = members?.b_program_parts.map((part) => {
      const {lt, tp, rt, bm} = placeOf.get(part.a) ?? part;
      return {...part, lt, tp, rt, bm};
    });
    actions.saveMeshGroup({
      ...stored,
      ...(placed && {b_program_lists: replaceAt(stored.b_program_lists, 0, {...members, b_program_parts: placed})}),
      ...(done && {is_cascaded: toOn}),
    });
    setSaving(false);
    return toOn || wasCascaded ? !!done : true;
  }

  return {
    isOn,
    isSaving,
    layout,
    save: () => void saveCascadeLayout(true),
    async switchTo(toOn: boolean): Promise<void> {
      if (!toOn) {
        if (await saveCascadeLayout(false)) setOn(false);
        return;
      }
      setLayout(storedLayout());
      setOn(true);
    },
    onDragRelease({node, gestureState: {dx, dy}, bounds}: Dropped): void {
      const part = layout.program_parts.find(({a}) => a === node.a);
      if (!part) return;
      const {lt = 0, tp = 0, rt = 0, bm = 0} = part;
      const [left, top] = [Math.round(bounds.left), Math.round(bounds.top)];
      const moved = getMovedProgramParts({
        program_parts: layout.program_parts,
        srcNode: node,
        tgtBounds: {left, top, right: left + rt - lt, bottom: top + bm - tp},
        direction: Math.abs(dx) > Math.abs(dy) ? 'x' : 'y',
      });
      setLayout(layoutOf(moved, layout.nodes));
    },
  };
}
