import type {DeviceCase} from './context';
import {asRecord} from './input';

/**
 * Claims take their time: the server may have closed the mesh meanwhile, so that another one is current. `meshSn` of the
 * data names the mesh whose keys the device was given, and the change is made there; absent, it is the current one. When
 * that mesh is gone, nothing changes: the device must not stand in a mesh that it does not hear.
 */
export const inItsMesh =
  (change: DeviceCase): DeviceCase =>
  (state, context) => {
    const {meshSn, ...data} = asRecord<{meshSn: string}>(context.data);
    const place = meshSn === undefined ? state.current : state.ndata.findIndex(({sn}) => sn === meshSn);
    if (place === state.current) return change(state, {...context, data});
    if (place < 0) return state;
    // Selections and the driver are for the current mesh.
    const {ndata, needSave, meshUnclaimed} = change(
      {...state, current: place},
      {...context, data, after: () => undefined},
    );
    return {...state, ndata, needSave, meshUnclaimed};
  };
