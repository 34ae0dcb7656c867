// The groups of the server go into the store page by page, as far as the user has scrolled.

import {debounced} from '../../../utils/debounced';

export interface GroupPages {
  /** a load runs */
  refreshing: boolean;
  /** last one that was loaded */
  page: number;
  hasMore: boolean;
  pageSize: number;
}

export const firstGroupPages: GroupPages = {refreshing: false, page: 1, hasMore: true, pageSize: 10};

const SEARCH_PACE = {quietMs: 1000, mostMs: 5000};
/** The list has drawn the new groups before its end can ask for more. */
const DRAW_MS = 500;

export interface GroupQuery {
  page: number;
  pageSize: number;
  keyword: string;
}

interface Source {
  /** Adds a page to the store, and tells how many groups came; rejects when it could not be had. */
  load(query: GroupQuery): Promise<number>;
  /** without a login all groups are there already */
  isPaged(): boolean;
  show(pages: GroupPages): void;
  /** as typed */
  search(): string;
}

export function createGroupPages({load, isPaged, show, search}: Source) {
  let pages = firstGroupPages;
  let turn = 0;
  /** The end of the list was reached while a load ran; the list tells that only once. */
  let isNextWanted = false;

  function set(changes: Partial<GroupPages>): void {
    pages = {...pages, ...changes};
    show(pages);
    if (isNextWanted && !pages.refreshing) next();
  }

  async function take(page: number): Promise<void> {
    const own = ++turn;
    const {pageSize} = pages;
    set({refreshing: true});
    try {
      const count = await load({page, pageSize, keyword: search().trim()});
      await new Promise((resolve) => setTimeout(resolve, DRAW_MS));
      if (own !== turn) return;
      set({refreshing: false, page: count || page === 1 ? page : page - 1, hasMore: count >= pageSize});
    } catch {
      if (own === turn) set({refreshing: false});
    }
  }

  function next(): void {
    isNextWanted = pages.refreshing;
    if (isPaged() && !pages.refreshing && pages.hasMore) void take(pages.page + 1);
  }

  const searchServer = debounced(() => void take(1), SEARCH_PACE);
  return {
    /** Also for the home, which loads groups too. */
    set,
    next,
    /** The text has changed. */
    searched(): void {
      set({hasMore: true});
      if (isPaged()) searchServer();
    },
    end: searchServer.cancel,
  };
}
