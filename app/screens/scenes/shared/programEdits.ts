// Edits of the scenes of a group. Scenes are known by their names, members by their addresses. Lists that stay as they were
// are handed back as they are.

import type {MeshModule} from '../../../common/meshModule';
import type {ProgramList, ProgramPart} from '../../../common/records';
import type {TextKey} from '../../../i18n';
import {changeFirst, mapKeep, put} from '../../../store/device/keep';

export type Programs = readonly ProgramList[];

export const programNamed = (programs: Programs, name: string | undefined) =>
  programs.find((program) => program.name === name);

/** What all its parts have in common; undefined while nobody is in it. */
export const sceneNumber = ({b_program_parts: [first]}: ProgramList): number | undefined => first?.m;

/** Why no scene of the group can be called so; `own` is the name of the one that is renamed. */
export function nameRefusal(programs: Programs, name: string, own?: string): TextKey | undefined {
  if (!name) return 'SceneNameNotEmpty';
  return name !== own && programNamed(programs, name) ? 'SceneNameExisted' : undefined;
}

const changeNamed = (programs: Programs, name: string, change: (program: ProgramList) => ProgramList): ProgramList[] =>
  changeFirst(programs as ProgramList[], (program) => program.name === name, change);

export const rename = (programs: Programs, name: string, newName: string): ProgramList[] =>
  changeNamed(programs, name, (program) => put(program, 'name', newName));

/** `change` gives the new fields of a part. */
export const changeParts = (
  programs: Programs,
  name: string,
  change: (part: ProgramPart) => Partial<ProgramPart> | undefined,
): ProgramList[] =>
  changeNamed(programs, name, (program) =>
    put(
      program,
      'b_program_parts',
      mapKeep(program.b_program_parts, (part) => {
        const fields = change(part);
        return fields ? {...part, ...fields} : part;
      }),
    ),
  );

type Ranges = Pick<MeshModule, 'HUE_MIN' | 'SATURATION_MAX' | 'BRIGHTNESS_MAX' | 'COLOR_TEMP_MAX'>;

/** In a new scene a member shines white and full. */
export const newPart = (a: number, m: number, driver: Ranges): ProgramPart => ({
  a,
  o: 1,
  h: driver.HUE_MIN,
  s: driver.SATURATION_MAX,
  b: driver.BRIGHTNESS_MAX,
  t: driver.COLOR_TEMP_MAX,
  m,
});
