// The server's list of lights, page by page, as far as the user has scrolled.

import type {MeshNode} from '../../common/records';
import {mapKeep, patch, pick, sameValue} from '../../store/device/keep';

export interface LightPages {
  /** absent until a first page has come for what is asked now */
  lights?: MeshNode[];
  hasMore: boolean;
  isLoading: boolean;
  /** the last page could not be had: what is listed may be old, or not all */
  hasFailed: boolean;
}

export const PAGE_SIZE = 20;

/** Lights in one answer, at most: five pages. */
const MOST_LIGHTS = 5 * PAGE_SIZE;

/** Rows are told apart by it, and commands find their light. */
const isKnown = ({m}: MeshNode) => !!m;

const mirrored = ['n', 'l', 'c', 'cl', 'd'] as const satisfies readonly (keyof MeshNode)[];

function withNews(lights: MeshNode[], changed: readonly MeshNode[]): MeshNode[] {
  const byMac = new Map(changed.map((light) => [light.m, light]));
  return mapKeep(lights, (light) => patch(light, pick(byMac.get(light.m) ?? light, mirrored)));
}

export const firstLightPages: LightPages = {hasMore: false, isLoading: false, hasFailed: false};

/** Those of the answer that can be listed below the others. One that has moved up since they came is there already. */
function newIn(answer: readonly MeshNode[], listed: readonly MeshNode[] = []): MeshNode[] {
  const macs = new Set(listed.map(({m}) => m));
  return answer.filter((light) => isKnown(light) && !macs.has(light.m) && macs.add(light.m));
}

/** `load` gives one page as the server cut it, and rejects for whatever reason; `show` gets each new state. */
export function createLightPages<Query extends object>(
  load: (query: Query, page: number, pageSize: number) => Promise<MeshNode[]>,
  show: (pages: LightPages) => void,
) {
  let pages = firstLightPages;
  let query: Query | undefined;
  let page = 1;
  /** number of the newest first page: what was asked before it finds nobody */
  let turn = 0;
  /** The end of the list was reached while the first page was on its way; the list tells that only once. */
  let isNextWanted = false;
  /** what became known since the running request was sent: its answer may be older */
  let since: MeshNode[] = [];

  function set(changes: Partial<LightPages>): void {
    const isAnswer = changes.isLoading === false && changes.lights;
    pages = {...pages, ...changes, ...(isAnswer && {lights: withNews(isAnswer, since)})};
    if (changes.isLoading !== undefined) since = [];
    show(pages);
  }

  async function next(): Promise<void> {
    isNextWanted = pages.isLoading;
    if (pages.isLoading || !pages.hasMore || !query) return;
    const own = turn;
    set({isLoading: true});
    const more = await load(query, page + 1, PAGE_SIZE).catch(() => undefined);
    if (own !== turn) return;
    if (!more) {
      isNextWanted = true;
      set({isLoading: false, hasFailed: true});
      return;
    }
    if (more.length) page++;
    const lights = [...(pages.lights ?? []), ...newIn(more, pages.lights)];
    set({isLoading: false, lights, hasMore: more.length >= PAGE_SIZE});
  }

  return {
    next,
    find: (mac: string) => pages.lights?.find(({m}) => m === mac),

    /** Begins anew. What is shown stays until the answer has come, and whoever has scrolled down stays where he is. */
    async first(asked: Query): Promise<void> {
      const own = ++turn;
      const isSame = sameValue(asked, query);
      const shown = isSame ? page * PAGE_SIZE : PAGE_SIZE;
      const pageSize = Math.min(shown, MOST_LIGHTS);
      const places = Array.from({length: Math.ceil(shown / pageSize)}, (_, index) => index + 1);
      set({isLoading: true});
      const answers = places.map((place) => load(asked, place, pageSize));
      const lights = await Promise.all(answers).then(
        (parts) => parts.flat(),
        () => undefined,
      );
      if (own !== turn) return;
      query = asked;
      if (lights) {
        const most = places.length * pageSize;
        page = most / PAGE_SIZE;
        set({lights: newIn(lights), hasMore: lights.length >= most, isLoading: false, hasFailed: false});
        if (isNextWanted) await next();
        return;
      }
      // Rows of another query would be taken for the answer, and its next page would go below them.
      set({isLoading: false, hasFailed: true, ...(!isSame && {lights: undefined, hasMore: false})});
    },

    /** Takes over what has become known of lights since their page came. */
    mirror(changed: readonly MeshNode[]): void {
      if (pages.isLoading) since.push(...changed);
      if (!pages.lights || !changed.length) return;
      const lights = withNews(pages.lights, changed);
      if (lights !== pages.lights) set({lights});
    },
  };
}
