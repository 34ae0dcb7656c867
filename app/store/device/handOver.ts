import {replaceMeshSetting} from '../../common/meshHandOver';
import type {CaseContext} from '../slice';
import type {DeviceState} from './state';

type Request = Omit<Parameters<typeof replaceMeshSetting>[0], 'meshModule'>;

/** Gives the driver another mesh to work in, once the new list of meshes is complete. */
export function handOver(
  {meshModule}: DeviceState,
  {after}: Pick<CaseContext<never>, 'after'>,
  request: Request,
): void {
  if (meshModule) after(() => void replaceMeshSetting({...request, meshModule}));
}
