import {replaceMeshSetting} from '../../common/meshHandOver';
import type {CaseContext} from './context';
import type {DeviceState} from './state';

type Request = Omit<Parameters<typeof replaceMeshSetting>[0], 'meshModule'>;

/** Gives the driver another mesh to work in, once the new list of meshes is complete. */
export function handOver({meshModule}: DeviceState, {after}: CaseContext, request: Request): void {
  if (meshModule) after(() => void replaceMeshSetting({...request, meshModule}));
}
