import {replaceMeshSetting} from '../../common/meshHandOver';
import type {MeshConfig} from '../../common/records';
import type {CaseContext} from './context';
import type {DeviceState} from './state';

type Request = Pick<Parameters<typeof replaceMeshSetting>[0], 'sn' | 'meshAddressOfApp' | 'meshSnoOfApp' | 'ivIndex'>;

/** Gives the driver another mesh to work in, once the new list of meshes is complete. */
export function handOver(
  {meshModule}: DeviceState,
  {after}: CaseContext,
  meshConfigs: MeshConfig[],
  request: Request,
): void {
  if (meshModule) after(() => void replaceMeshSetting({...request, meshConfigs, meshModule}));
}
