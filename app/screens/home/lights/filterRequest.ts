/*
 * Turns the home state and the page's present filters into the request that opens the filter
 * dialog, and translates the dialog's answer back into query fields for `choose`.
 */
import {t} from '../../../configs/t';
import type {RootState} from '../../../store/rootReducer';
import {homeState} from '../shared/homeState';
import type {LightQuery} from './lightQuery';
import type {NodesFilter, NodesFilterRequest} from './NodesFilterDialog';

/**
 * The searched name has no field in the dialog, so neither saving nor clearing says anything about
 * it.
 */
type Filters = Omit<LightQuery, 'name'>;

const noFilters: Filters = {meshName: '', groupName: '', status: ''};

/** What the filter dialog offers, and whom it tells. */
export function filterRequest(
  state: RootState,
  {meshName, groupName, status}: Filters,
  choose: (filters: Filters) => void,
): NodesFilterRequest {
  const {meshs, groups, isCloudCtrl} = homeState(state);
  return {
    meshNames: meshs.map((mesh) => mesh.c_client_config.name),
    groupNames: groups.filter((group) => !group.is_all_group).map(({name}) => name),
    lightStatuses: [
      {label: t('Online'), value: 'online'},
      {label: t('Offline'), value: 'offline'},
    ],
    filterMeshName: meshName,
    filterGroupName: groupName,
    filterLightStatus: status,
    // Only the field names change; an empty text passes through and still means no filter.
    saveCb: (filter: NodesFilter) =>
      choose({meshName: filter.filterMeshName, groupName: filter.filterGroupName, status: filter.filterLightStatus}),
    clearCb: () => choose(noFilters),
    isCloudCtrl,
  };
}
