import {useEffect, useMemo, useRef, useState} from 'react';
import {useStore} from 'react-redux';
import type {Actions} from '../../../cloud/actions';
import type {GroupListAnswer} from '../../../cloud/services/groupService';
import {config} from '../../../configs/config';
import {cloudFlags} from '../../../store/cloudFlags';
import type {RootState} from '../../../store/rootReducer';
import {debounced} from '../../../utils/debounced';

export interface GroupPages {
  /** a load runs */
  refreshing: boolean;
  /** last one that was loaded */
  page: number;
  hasMore: boolean;
  pageSize: number;
}

const SEARCH_PACE = {quietMs: 1000, mostMs: 5000};
/** The list has drawn the new groups before its end can ask for more. */
const DRAW_MS = 500;

/** The search outlives the page, which the home may make anew. */
const kept = {search: ''};

/** Loads the groups of the server into the store, as far as the user has scrolled. */
export function useGroupPages(actions: Actions) {
  const {getState} = useStore<RootState>();
  const [search, setSearch] = useState(kept.search);
  const [pages, setPages] = useState<GroupPages>({refreshing: false, page: 1, hasMore: true, pageSize: 10});
  const latest = useRef(pages);

  const tools = useMemo(() => {
    const set = (changes: Partial<GroupPages>) => {
      latest.current = {...latest.current, ...changes};
      setPages(latest.current);
    };
    let turn = 0;

    /** Adds to the groups that are known: those that a search does not find are still groups of the user. */
    function load(page: number): void {
      const own = ++turn;
      const {pageSize} = latest.current;
      const {oldAppServerAddr, oldAppLoginName} = config;
      const answered = ({data}: GroupListAnswer) => {
        const count = data?.groups?.length ?? 0;
        setTimeout(() => {
          if (own !== turn) return;
          set({refreshing: false, page: count || page === 1 ? page : page - 1, hasMore: count >= pageSize});
        }, DRAW_MS);
      };
      set({refreshing: true});
      actions.getDisGroup(
        {page, pageSize, keyword: kept.search.trim()},
        {oldAppServerAddr, oldAppLoginName},
        answered,
        () => own === turn && set({refreshing: false}),
      );
    }

    const searchServer = debounced(() => load(1), SEARCH_PACE);
    return {
      set,
      next() {
        const {refreshing, hasMore, page} = latest.current;
        if (cloudFlags(getState()).isCloudLogin && !refreshing && hasMore) load(page + 1);
      },
      search(text: string) {
        kept.search = text;
        setSearch(text);
        set({hasMore: true});
        if (cloudFlags(getState()).isCloudLogin) searchServer();
      },
      end: searchServer.cancel,
    };
  }, [actions, getState]);
  useEffect(() => tools.end, [tools]);

  return {...tools, pages, text: search};
}
