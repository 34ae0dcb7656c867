import type {Actions} from '../../cloud/actions';
import type {VorentaController} from '../../cloud/vorenta';
import type {MeshView} from '../../store/view';

type Device = Pick<MeshView['device'], 'ndata' | 'meshModule' | 'meshUnclaimed' | 'connected' | 'connectMeshAddress'>;

/** What a claim has around it. It lives above the room of the controller, so whoever starts a claim brings that along. */
export interface ClaimContext {
  /** the store as it stands now */
  view(): Pick<MeshView, 'mesh' | 'nodesFetched' | 'gateways' | 'isCloudLogin' | 'isCloudCtrl'> & {device: Device};
  actions: Actions;
  controller: Pick<
    typeof VorentaController,
    'fetchCheckNodePermission' | 'fetchDelNodes' | 'fetchPostAddNodes' | 'getNewMeshAddress' | 'unclaimMeshNode'
  >;
}
