// The scenes of the chosen group, which of them is open, and for which members it is being changed.

import {useEffect, useState} from 'react';
import {shallowEqual, useSelector, useStore} from 'react-redux';
import {useActions} from '../../../cloud/actions';
import {getNodesInGroup} from '../../../common/groupQueries';
import type {MeshGroup, ProgramList, ProgramPart} from '../../../common/records';
import {nameOfScene} from '../../../common/sceneName';
import {t} from '../../../configs/t';
import type {Hsv} from '../../../shell/widgets/ColorPlane';
import type {RootState} from '../../../store/rootReducer';
import {viewOf} from '../../../store/view';
import {wholeHsv} from '../../../utils/colors';
import {refuse, say} from '../../../utils/say';
import {changeParts, nameRefusal, newPart, programNamed, rename} from '../shared/programEdits';

/**
 * One shared list: a new `[]` at each call would differ under `shallowEqual` and redraw the page
 * with every change of the store.
 */
const noGroups: readonly MeshGroup[] = [];
/**
 * What the disc and the dialog start from while no part is shown.
 */
const YELLOW: Hsv = {h: 60, s: 1, v: 1};

/**
 * Builds a new object each time, so it has to be used with `shallowEqual`, which compares the four
 * fields one by one.
 */
const tabState = (state: RootState) => {
  const {mesh, device, nodesFetched, groupSelected} = viewOf(state);
  return {
    groups: mesh?.b_screen_groups ?? noGroups,
    group: groupSelected,
    nodesFetched,
    driver: device.meshModule,
  };
};

export const askFor = (what: 'Select' | 'Create') => say(`${t('Please')} ${t(what)} ${t('AScene')}`);

/**
 * Parts keep saturation and brightness in percent, the colour plane wants 0 to 1: s 50 becomes
 * 0.5. The hue is the same in both.
 */
const toHsv = ({h, s, b}: ProgramPart): Hsv => ({h, s: s / 100, v: b / 100});

/**
 * The open scene is kept by name and the ticks by `m`, not as records, because each save puts new
 * records into the store. Both are looked up again at every drawing.
 */
export function useScenes() {
  const actions = useActions();
  const {getState} = useStore<RootState>();
  const {groups, group, nodesFetched, driver} = useSelector(tabState, shallowEqual);
  const nodes = getNodesInGroup({group, nodesFetched});
  const programs = group?.b_program_lists ?? [];
  const [chosen, setChosen] = useState<string>();
  const [ticked, setTicked] = useState<readonly string[]>([]);
  /** in the open dialog; `fields` are those that the user has touched */
  const [picked, setPicked] = useState<{color: Hsv; fields: Partial<ProgramPart>}>();
  useEffect(() => askFor('Select'), []);

  const program = programNamed(programs, chosen);
  // In the order of the group, not of the presses: the first ticked lamp is the one that stands
  // first in the group. A tick whose lamp has left the group no longer counts.
  const tickedNodes = nodes.filter(({m}) => ticked.includes(m));
  const part = program?.b_program_parts.find(({a}) => a === tickedNodes[0]?.a);
  const color = part ? toHsv(part) : YELLOW;

  /** As the group is now: several changes may come between two drawings. */
  const edit = (change: (programs: readonly ProgramList[]) => ProgramList[]) => {
    const now = tabState(getState()).group;
    if (now) actions.saveMeshGroup({name: now.name, b_program_lists: change(now.b_program_lists)});
  };
  // Works out the change for each ticked lamp from its own part; the others get undefined in place
  // of a change. Does nothing while no scene is chosen.
  const changeTicked = (change: (part: ProgramPart) => Partial<ProgramPart>) => {
    if (!chosen) return;
    const addresses = new Set(tickedNodes.map(({a}) => a));
    edit((now) => changeParts(now, chosen, (each) => (addresses.has(each.a) ? change(each) : undefined)));
  };

  return {
    groups,
    group,
    nodes,
    driver,
    programs,
    program,
    ticked: tickedNodes.map(({m}) => m),
    /** what the first ticked member does in the open scene */
    part,
    color: picked?.color ?? color,
    changeTicked,

    selectGroup(next: MeshGroup): void {
      // Pressing the group that is already chosen keeps the open scene and the ticks.
      if (next === group) return;
      // Another group may have a scene of the same name, which would otherwise open by itself.
      setChosen(undefined);
      setTicked([]);
      actions.selectMeshGroup(next);
    },
    selectProgram(next: ProgramList): void {
      // A scene opens with all lamps ticked, so the first change is meant for the whole group.
      setTicked(nodes.map(({m}) => m));
      setChosen(next.name);
    },
    selectNode(mac: string) {
      if (!program) return askFor(programs.length ? 'Select' : 'Create');
      setTicked(ticked.includes(mac) ? ticked.filter((each) => each !== mac) : [...ticked, mac]);
    },
    setColor(next: Hsv): void {
      const {hue: h, saturation: s, value: b} = wholeHsv(next);
      // Compares with the colour before, even if several changes come between two drawings. Hue
      // and saturation are noted together, brightness by itself: if only `v` moves, `fields` gains
      // `b` alone and keeps what was touched earlier.
      setPicked((before) => {
        const last = before?.color ?? color;
        const isOtherHue = next.h !== last.h || next.s !== last.s;
        return {color: next, fields: {...before?.fields, ...(isOtherHue && {h, s}), ...(next.v !== last.v && {b})}};
      });
    },
    /** Whatever nobody has touched stays as it is, of each member. */
    saveColor(): void {
      // Nothing is written if the dialog was closed without a change. Clearing `picked` lets the
      // next visit start from the stored colour.
      if (picked) changeTicked(() => picked.fields);
      setPicked(undefined);
    },

    /** A new scene, or the open one under another name. False while the name will not do. */
    saveProgram(typed: string, isNew: boolean): boolean {
      const name = typed.trim();
      const own = isNew ? undefined : chosen;
      // An unchanged name counts as saved, before it can be refused for any reason.
      if (own && name === nameOfScene(program)) return true;
      const refusal = nameRefusal(programs, name, own);
      if (refusal) {
        refuse(refusal);
        return false;
      }
      if (own) {
        edit((now) => rename(now, own, name));
        // The scene is found by its name, so the choice has to follow it; under the old name it
        // would no longer be found.
        setChosen(name);
      } else if (driver) {
        // Goes to the end of the list with one part for each lamp of the group. It is not opened:
        // the choice stays as it was.
        edit((now) => [...now, {name, b_program_parts: nodes.map(({a}) => newPart(a, 0, driver))}]);
      }
      return true;
    },
    delProgram(): void {
      if (program) edit((now) => now.filter(({name}) => name !== chosen));
      else say('NotDeleted');
      setChosen(undefined);
    },
  };
}

/**
 * Derived from the hook, so that the props picked from it elsewhere follow its changes.
 */
export type Scenes = ReturnType<typeof useScenes>;
