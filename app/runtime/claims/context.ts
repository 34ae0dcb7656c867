import type {Actions} from '../../cloud/actions';
import type {MeshView} from '../../store/view';

type Device = Pick<MeshView['device'], 'ndata' | 'meshModule' | 'meshUnclaimed' | 'connected' | 'connectMeshAddress'>;

/** What a claim has around it. */
export interface ClaimContext {
  /** the store as it stands now */
  view(): Pick<MeshView, 'mesh' | 'nodesFetched' | 'gateways' | 'isCloudLogin' | 'isCloudCtrl'> & {device: Device};
  actions: Actions;
}
