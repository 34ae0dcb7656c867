// The areas as the server has them. The page asks for them, and reports keep them up to date.

import type {AreaRecord} from '../../../common/cloudRecords';
import {groupWith, type LightState} from '../../../common/lightState';

export interface AreaList {
  /** absent until the first answer */
  areas?: readonly AreaRecord[];
  isLoading: boolean;
  /** the last answer could not be had */
  hasFailed: boolean;
}

export const firstAreaList: AreaList = {isLoading: false, hasFailed: false};

type Change = (area: AreaRecord) => AreaRecord;

/** What is done to an area happens to its groups. */
export const areaWith = (area: AreaRecord, {transitionMs, ...state}: Partial<LightState>): AreaRecord => ({
  ...groupWith(area, {...state, ...(transitionMs !== undefined && {transitionMs})}),
  groups: area.groups?.map((group) => {
    // It may have fewer channels than the area.
    const ratios = state.ratios?.slice(0, group.chnCfg?.chn?.length);
    return groupWith(group, {...state, ...(ratios && {ratios})});
  }),
});

/** `load` rejects for whatever reason; `show` gets each new state. */
export function createAreaList(
  load: () => Promise<AreaRecord[]>,
  show: (list: AreaList) => void,
  list = firstAreaList,
) {
  /** what has happened since the running request was sent: its answer may be older */
  let since: [id: number, change: Change][] = [];
  let turn = 0;

  const set = (changes: Partial<AreaList>) => {
    list = {...list, ...changes};
    show(list);
  };
  const changed = (areas: readonly AreaRecord[] | undefined, id: number, change: Change) =>
    areas?.map((area) => (area.id === id ? change(area) : area));

  return {
    find: (id: number) => list.areas?.find((area) => area.id === id),

    /** An area that is not listed is left alone. */
    change(id: number, change: Change): void {
      if (list.isLoading) since.push([id, change]);
      if (list.areas?.some((area) => area.id === id)) set({areas: changed(list.areas, id, change)});
    },

    async reload(): Promise<void> {
      const own = ++turn;
      since = [];
      set({isLoading: true});
      const answer = await load().catch(() => undefined);
      if (own !== turn) return;
      let areas: readonly AreaRecord[] | undefined = answer ?? list.areas;
      if (answer) for (const [id, change] of since) areas = changed(areas, id, change);
      set({areas, isLoading: false, hasFailed: !answer});
    },
  };
}

export type Areas = ReturnType<typeof createAreaList>;
