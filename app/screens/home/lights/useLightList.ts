import {useDeferredValue, useEffect, useMemo, useRef, useState} from 'react';
import {useStore} from 'react-redux';
import type {Actions} from '../../../cloud/actions';
import {VorentaController} from '../../../cloud/vorenta';
import {createLightPages, firstLightPages, PAGE_SIZE} from '../../../cloud/vorenta/lightPages';
import type {MeshNode} from '../../../common/records';
import {ordersOf} from '../../../mesh/orders';
import {useAgain} from '../../../shell/useAgain';
import {currentMesh} from '../../../store/device/meshes';
import {lampsToldSince} from '../../../store/device/toldSince';
import {outcome} from '../../../store/outcome';
import type {RootState} from '../../../store/rootReducer';
import {debounced} from '../../../utils/debounced';
import {say} from '../../../utils/say';
import {homeState} from '../shared/homeState';
import {type LightQuery, noQuery} from './lightQuery';
import {useStoredLights} from './useStoredLights';

const SEARCH_PACE = {quietMs: 1000, mostMs: 5000, isLeading: true};

const byServer = (lights: readonly MeshNode[]) => [...lights].sort((one, other) => (one.id ?? 0) - (other.id ?? 0));

/**
 * The lights that the page lists: the server's under cloud control, else those of the current mesh. What the phone has
 * stored stands in until the server answers, and when it does not.
 */
export function useLightList(actions: Actions, isCloudCtrl: boolean, isShown: boolean) {
  const store = useStore<RootState>();
  /** the search text as typed: it may end in a blank, since another word may follow */
  const [search, setSearch] = useState('');
  const [query, setQuery] = useState(noQuery);
  const [pages, showPages] = useState(firstLightPages);
  const [isReading, setReading] = useState(false);
  const stored = useStoredLights(useDeferredValue(query), isShown);

  const list = useMemo(() => {
    const load = ({meshName, groupName, status, name}: LightQuery, page: number, pageSize: number) => {
      const {meshs, groups} = homeState(store.getState());
      const {device: then} = store.getState();
      return VorentaController.getLightList({
        actions,
        page,
        pageSize,
        meshs,
        filterMeshName: meshName,
        searchWord: name,
        filterLightStatus: status,
        groupsFetched: groups,
        filterGroupName: groupName,
        toldSince: () => lampsToldSince(then, store.getState().device),
      });
    };
    const lightPages = createLightPages(load, showPages);
    let asked = noQuery;
    const reload = async () => {
      if (homeState(store.getState()).isCloudCtrl) await lightPages.first(asked);
    };
    const reloadSoon = debounced(() => void reload(), SEARCH_PACE);
    const ask = (changes: Partial<LightQuery>) => {
      asked = {...asked, ...changes};
      setQuery(asked);
    };
    return {
      ...lightPages,
      reload,
      search(text: string) {
        setSearch(text);
        ask({name: text.trim()});
        reloadSoon();
      },
      clear() {
        setSearch('');
        ask(noQuery);
        void reload();
      },
      filter(filters: Omit<LightQuery, 'name'>) {
        ask(filters);
        void reload();
      },
      end: reloadSoon.cancel,
    };
  }, [store, actions]);
  useEffect(() => list.end, [list]);

  // What the store has learned of lights since their page came.
  const known = useRef(stored.all);
  useEffect(() => {
    const before = known.current;
    known.current = stored.all;
    // Only the server's list is a copy.
    if (!isCloudCtrl || before === stored.all) return;
    const old = new Set(before);
    list.mirror(stored.all.filter((light) => !old.has(light)));
  }, [stored.all, list, isCloudCtrl]);

  useAgain(isShown && isCloudCtrl && pages.hasFailed && !pages.isLoading, () => void list.reload());

  /** Reads the current mesh again from the server, although the phone controls it. */
  const readMesh = () => {
    const meshCloudId = currentMesh(store.getState().device)?.cloudId;
    if (!meshCloudId) {
      say('PleaseAddMeshFirst');
      return;
    }
    setReading(true);
    const devices = outcome(actions.getDevConfig, {meshCloudId});
    actions.updateDisGroup({after: devices});
    const taken = () => {
      // The server may be behind what the phone has done.
      const {meshModule} = store.getState().device;
      if (meshModule) ordersOf(meshModule).askAll();
    };
    void devices.then(taken, () => undefined).finally(() => setReading(false));
  };

  const storedNow = useMemo(() => (isCloudCtrl ? byServer(stored.found) : stored.found), [isCloudCtrl, stored.found]);
  const standIn = pages.hasFailed || !isCloudCtrl ? storedNow : storedNow.slice(0, PAGE_SIZE);
  const shown = (isCloudCtrl && pages.lights) || standIn;
  return {
    list,
    query,
    search,
    count: stored.all.length,
    // Lights that no mesh of the phone holds cannot be controlled from here.
    lights: stored.all.length ? shown : [],
    hasFailed: isCloudCtrl && pages.hasFailed,
    isLoading: isCloudCtrl ? pages.isLoading : isReading,
    refresh: () => (isCloudCtrl ? void list.reload() : readMesh()),
    find: (mac: string) => [shown, stored.all].flatMap((lights) => lights.find(({m}) => m === mac) ?? []).at(0),
  };
}
