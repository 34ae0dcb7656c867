import {checkNodeIsLight} from '../../../common/nodeKinds';
import {isValid, nodesOf} from '../../../common/nodeStatus';
import {cloudFlags} from '../../../store/cloudFlags';
import {tableOf} from '../../../store/device/listEdit';
import {validMeshes} from '../../../store/device/meshes';
import type {MeshNodeOnline} from '../../../store/device/state';
import type {RootState} from '../../../store/rootReducer';

type Counted = Pick<RootState, 'device' | 'user' | 'localPersistence'>;

/**
 * How many lights there are in all meshes: altogether, online, faulty. The server's own counts are as old as its last answer,
 * and stand for meshes whose lights have not told how they are.
 */
export function countsOf(state: Counted): [total: number, online: number, faulty: number] {
  const {device} = state;
  const places = tableOf(device.meshOnline, 'macAddress');
  const sum: [number, number, number] = [0, 0, 0];
  for (const mesh of validMeshes(device.ndata, {...device, ...cloudFlags(state)})) {
    const {lightTotalCnt = 0, lightOnlineCnt = 0, lightFaultyCnt = 0} = mesh;
    const lights = nodesOf(mesh).filter((node) => isValid(node) && checkNodeIsLight({node}));
    const told: MeshNodeOnline[] = [];
    for (const {m} of lights) {
      const place = places.get(m);
      if (place !== undefined) told.push(device.meshOnline[place]);
    }
    const isTold = lights.length > 0 && told.length === lights.length;
    // Lamps that were claimed since that answer are on the phone's list alone.
    sum[0] += isTold ? lights.length : Math.max(lights.length, lightTotalCnt);
    sum[1] += isTold ? told.filter(({isOnline}) => isOnline).length : lightOnlineCnt;
    sum[2] += isTold ? told.filter(({isFailure}) => isFailure).length : lightFaultyCnt;
  }
  return sum;
}
