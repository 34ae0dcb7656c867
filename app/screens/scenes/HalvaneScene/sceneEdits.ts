// Scenes of a group that are recalled by a number from 0 to 15. A number means the same scene in every group, so what is
// added to the All group or deleted there is so in the others too.

import type {MeshModule} from '../../../common/meshModule';
import {programListName} from '../../../common/newGroup';
import type {MeshGroup, ProgramList} from '../../../common/records';
import {random} from '../../../platform/random';
import {allocAddress} from '../../../utils/addresses';
import {changeParts, newPart, type Programs, programNamed, sceneNumber} from '../shared/programEdits';

const FIRST = 0;
const LAST = 15;

const numbersOf = (programs: Programs) => programs.flatMap((program) => sceneNumber(program) ?? []);
const hasMembers = ({b_program_lists: [first]}: MeshGroup) => !!first?.b_program_parts.length;

/** Its own number, then all that are free. */
export function numbersFor(program: ProgramList, programs: Programs): number[] {
  const used = new Set(numbersOf(programs));
  const free = Array.from({length: LAST - FIRST + 1}, (_, i) => FIRST + i).filter((number) => !used.has(number));
  return [sceneNumber(program) ?? FIRST, ...free];
}

export const withNumber = (programs: Programs, program: ProgramList, m: number): ProgramList[] =>
  changeParts(programs, program.name, () => ({m}));

function newProgram(programs: Programs, m: number, driver: MeshModule): ProgramList {
  const usual = programListName(m);
  const name = programNamed(programs, usual) ? usual.replace(/\d+$/, random.uuid().slice(9, 13)) : usual;
  const parts = programs[0]?.b_program_parts ?? [];
  return {name, b_program_parts: parts.map((part) => ({...part, ...newPart(part.a, m, driver)}))};
}

type Change = Pick<MeshGroup, 'name' | 'b_program_lists'>;

const append = ({name, b_program_lists: programs}: MeshGroup, m: number, driver: MeshModule): Change => ({
  name,
  b_program_lists: [...programs, newProgram(programs, m, driver)],
});

/** The groups that change, `group` as the first; nothing when it has no number left. */
export function additions(group: MeshGroup, groups: readonly MeshGroup[], driver: MeshModule): Change[] | undefined {
  const m = allocAddress(numbersOf(group.b_program_lists), FIRST, LAST);
  if (m < 0) return undefined;
  const lacksIt = (other: MeshGroup) => hasMembers(other) && !numbersOf(other.b_program_lists).includes(m);
  const others = group.is_all_group ? groups.filter((other) => other.name !== group.name && lacksIt(other)) : [];
  return [group, ...others].map((each) => append(each, m, driver));
}

/** A group keeps its last scene. */
export function deletions(group: MeshGroup, groups: readonly MeshGroup[], program: ProgramList): Change[] {
  const m = sceneNumber(program);
  const without = ({name, b_program_lists: programs}: MeshGroup, isIt: (each: ProgramList) => boolean): Change[] => {
    const left = programs.filter((each) => !isIt(each));
    return left.length && left.length < programs.length ? [{name, b_program_lists: left}] : [];
  };
  const own = without(group, (each) => each.name === program.name && sceneNumber(each) === m);
  if (!group.is_all_group || m === undefined) return own;
  const others = groups.filter((other) => other.name !== group.name && hasMembers(other));
  return [
    ...own,
    ...others.flatMap((other) => {
      const first = other.b_program_lists.find((each) => sceneNumber(each) === m);
      return without(other, (each) => each === first);
    }),
  ];
}
