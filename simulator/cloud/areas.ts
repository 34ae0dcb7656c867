/*
 * Serves the maps and areas of a user's project and passes commands for an area on to the
 * gateways. What a user may reach follows from the account: maps are matched by project id, areas
 * looked up through areaOf. An update is merged into the area first, then handed to its groups,
 * and pushed last, so that the new values go out.
 */
import {areaOf, groupsOf} from './cloud';
import {anything, changes, chnCfg, id, ms, nullable, optional, text} from './fields';
import {changeGroup, controlArea, pushArea} from './gatewayCommands';
import {areaRecord} from './records';
import {found, refuse} from './refusal';
import {type Routes, route} from './route';
import {newId} from './state';

const FIRST_MAP = 'Default Map';

export const areaRoutes: Routes = {
  areaMapListGET: route({pid: optional(id)}, ({pid}, {cloud, account}) => {
    const {projectId} = account;
    if (pid !== undefined && pid !== projectId) refuse('This project does not exist.', 404);
    const {maps} = cloud.state;
    // A project without maps gets one at its first listing, so the answer is never empty; later
    // listings find that same map.
    if (!maps.some((map) => map.projectId === projectId)) {
      maps.push({id: newId(cloud.state), projectId, name: FIRST_MAP});
      cloud.changed();
    }
    return maps.filter((map) => map.projectId === projectId).map(({id: mapId, name}) => ({id: mapId, name}));
  }),

  areaListGET: route({mapId: id}, ({mapId}, {cloud, account}) => {
    const map = cloud.state.maps.find((each) => each.id === mapId && each.projectId === account.projectId);
    // A map of another project is treated like one that does not exist.
    found(map, 'map');
    return cloud.state.areas.filter((area) => area.mapId === mapId).map((area) => areaRecord(cloud, area));
  }),

  /** The groups of an area take its channels over. */
  areaUpdatePUT: route(
    {
      areaId: id,
      name: optional(text),
      cfg: optional(anything),
      groupIntervalTime: optional(ms),
      chnCfg: optional(chnCfg),
      transitionTime: optional(nullable(ms)),
    },
    ({areaId, ...given}, {cloud, account}) => {
      const area = Object.assign(areaOf(cloud, account, areaId), given);
      if (given.chnCfg) {
        // Only groups that are both the account's own and listed in the area.
        for (const group of groupsOf(cloud, account).filter((each) => area.groupIds.includes(each.id))) {
          changeGroup(cloud, group, {levels: given.chnCfg.chn});
        }
      }
      cloud.changed();
      pushArea(cloud, account.projectId, area);
    },
  ),

  areaCtrlPOST: route({areaId: id, ...changes}, ({areaId, ...change}, {cloud, account}) =>
    controlArea(cloud, account.projectId, areaOf(cloud, account, areaId), change),
  ),
};
