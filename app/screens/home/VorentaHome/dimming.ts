// What the page shows and sends for what is selected: one lamp, or else a group.

import type {Actions} from '../../../cloud/actions';
import {VorentaController} from '../../../cloud/vorenta';
import {getNodesInGroup} from '../../../common/groupQueries';
import type {MeshModule} from '../../../common/meshModule';
import {untilDriver} from '../../../runtime/untilDriver';
import type {RootState} from '../../../store/rootReducer';
import {viewOf} from '../../../store/view';

/** Percent: of the whole group over the server, of each channel over Bluetooth. */
export interface Levels {
  level: number;
  channels: readonly number[];
}

const UNKNOWN = 50;
const CHANNELS = [0, 1, 2, 3, 4];

/** As the group shines, or the lamp where one is chosen: its channels have shares of its level. */
export function levelsOf({group, node}: Pick<ReturnType<typeof selectionIn>, 'group' | 'node'>): Levels {
  const {level = UNKNOWN, shares} = node ? {level: node.l, shares: node.cl} : {...group, shares: group?.chnCfg?.chn};
  const shown = (share: number | undefined) => (share === undefined ? UNKNOWN : Math.round((share * level) / 100));
  return {level, channels: CHANNELS.map((channel) => shown(shares?.[channel]))};
}

/** The selected group as the mesh has it now, and who is in it. */
export function selectionIn(state: RootState) {
  const {device, nodesFetched, groupSelected: group} = viewOf(state);
  const {nodeSelected} = device;
  return {
    group,
    // A lamp that has left the mesh is no target.
    node: nodesFetched.find(({a}) => a === nodeSelected?.a),
    members: getNodesInGroup({group, nodesFetched}),
  };
}

export function createDimming({getState, actions}: {getState(): RootState; actions: Actions}) {
  function request(isCloudCtrl: boolean) {
    const {device, nodesFetched} = viewOf(getState());
    const {group: groupSelected, node: nodeSelected, members: nodes} = selectionIn(getState());
    const {connected, meshOnline, meshModule} = device;
    const driver = meshModule as MeshModule;
    return {
      actions,
      connected,
      meshOnline,
      meshModule: driver,
      nodesFetched,
      groupSelected,
      nodeSelected,
      nodes,
      isCloudCtrl,
    };
  }
  return {
    /** False when there is nobody to dim. */
    async changeBrightness({level, channels}: Levels, isCloudCtrl: boolean): Promise<boolean> {
      if (!isCloudCtrl) await untilDriver(getState);
      // The server keeps the shares of the channels.
      const [chn1Value, chn2Value, chn3Value, chn4Value, chn5Value] = isCloudCtrl ? [] : channels;
      const values = {chnValue: level, chn1Value, chn2Value, chn3Value, chn4Value, chn5Value};
      const answer = VorentaController.changeBrightness({...request(isCloudCtrl), ...values});
      return answer !== VorentaController.NO_DEVICE_IN_THIS_GROUP;
    },
    async changePower(isOn: boolean, isCloudCtrl: boolean): Promise<void> {
      await untilDriver(getState);
      await VorentaController.changePower({...request(isCloudCtrl), value: isOn ? 1 : 0});
    },
    /** The server takes the levels over for its own control of the group. */
    uploadLevelsToCloud({channels}: Levels): void {
      const {gateways, nodesFetched} = viewOf(getState());
      const {group} = selectionIn(getState());
      if (!gateways[0]?.sn || !group?.chnCfg) return;
      const groupSelected = {...group, chnCfg: {...group.chnCfg, chn: channels.slice(0, group.chnCfg.chn.length)}};
      void VorentaController.createOrUpdateOneGroup({actions, gatewaySn: gateways[0].sn, groupSelected, nodesFetched});
    },
  };
}
