import {followMeshes} from '../../common/meshHandOver';
import {noteNetworks} from '../../common/networksOfServer';
import {LOG} from '../../utils/log';
import type {Action} from '../action';
import {type After, nothingAfter} from '../after';
import {sliceOfResults} from '../slice';
import {alarmCases} from './alarms';
import {claimMeshNode} from './claim';
import {controlCases} from './cloudControl';
import {cloudGroupCases} from './cloudGroups';
import type {DeviceCases} from './context';
import {editCases} from './edits';
import {effectSceneCases} from './effectScenes';
import {fieldCases} from './fields';
import {firmwareCases} from './firmware';
import {gatewayCases} from './gateways';
import {membershipCases} from './groupMembers';
import {groupCases} from './groups';
import {replaceMeshSetting} from './importShare';
import {initialDeviceState} from './initialState';
import {meshSettingCases} from './meshSettings';
import {networkDetailCases} from './networkDetail';
import {networkCases} from './networks';
import {scanCases} from './scan';
import type {DeviceState} from './state';
import {statusCases} from './status';
import {readBack} from './storedState';
import {unclaimCases} from './unclaim';

export type * from './state';

const cases: DeviceCases = {
  ...fieldCases,
  ...networkCases,
  ...meshSettingCases,
  ...networkDetailCases,
  ...cloudGroupCases,
  ...groupCases,
  ...controlCases,
  ...editCases,
  ...effectSceneCases,
  ...scanCases,
  ...unclaimCases,
  ...membershipCases,
  ...gatewayCases,
  ...statusCases,
  ...alarmCases,
  ...firmwareCases,
  GET_REDUCER_FROM_ASYNC_STORAGE: readBack,
  REPLACE_MESH_SETTING: replaceMeshSetting,
  CLAIM_MESH_NODE: claimMeshNode,
};

const log = LOG.extend('REDUX');

const reduce = sliceOfResults(initialDeviceState, cases);

export function deviceReducer(
  state: DeviceState = initialDeviceState(),
  action: Action,
  after: After = nothingAfter,
): DeviceState {
  const effects: (() => void)[] = [];
  let next = state;
  try {
    next = reduce(state, action, (effect) => effects.push(effect));
  } catch (error) {
    // The meshes in memory are worth more than one action.
    after(() => log.error(action.type, error));
    return state;
  }
  if (next.ndata !== state.ndata) {
    after(() => {
      followMeshes(next.ndata);
      noteNetworks(next);
    });
  }
  effects.forEach(after);
  return next;
}
