import {useEffect, useState} from 'react';
import {useStore} from 'react-redux';
import type {Actions} from '../../../cloud/actions';
import {config} from '../../../configs/config';
import {cloudFlags} from '../../../store/cloudFlags';
import type {RootState} from '../../../store/rootReducer';
import {createGroupPages, firstGroupPages, type GroupQuery} from './groupPages';

/** The search outlives the page, which the home may make anew. */
const kept = {search: ''};

/** Groups that a search does not find are still groups of the user: the page joins those that are known. */
const loadWith = (actions: Actions) => (query: GroupQuery) =>
  new Promise<number>((resolve, reject) => {
    const {oldAppServerAddr, oldAppLoginName} = config;
    const owner = {oldAppServerAddr, oldAppLoginName};
    actions.getDisGroup(query, owner, ({data}) => resolve(data?.groups?.length ?? 0), reject);
  });

export function useGroupPages(actions: Actions) {
  const {getState} = useStore<RootState>();
  const [text, setText] = useState(kept.search);
  const [pages, show] = useState(firstGroupPages);
  const [tools] = useState(() =>
    createGroupPages({
      load: loadWith(actions),
      isPaged: () => cloudFlags(getState()).isCloudLogin,
      show,
      search: () => kept.search,
    }),
  );
  useEffect(() => tools.end, [tools]);

  const search = (next: string) => {
    kept.search = next;
    setText(next);
    tools.searched();
  };
  return {...tools, pages, text, search};
}
