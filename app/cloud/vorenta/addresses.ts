import type {MeshModule} from '../../common/meshModule';
import {addressFromServer, newAddress} from '../../common/newAddress';
import type {MeshNode} from '../../common/records';
import {failureText} from '../../store/serverFailure';
import {say} from '../../utils/say';
import {requests} from './requests';

interface AddressRequest {
  /** of the mesh that the device joins */
  nodesFetched: readonly MeshNode[];
  gateways?: readonly MeshNode[];
  phones?: readonly MeshNode[];
  maxAllocedAddr?: number;
  meshModule: MeshModule;
  isCloudLogin?: boolean;
  /** of the server */
  networkId?: number;
  /** serial numbers of the devices to claim */
  sns: readonly string[];
  /** of each of them, where it is known */
  elementCnt?: number;
}

async function reserve({networkId, sns, elementCnt = 1}: AddressRequest): Promise<number> {
  try {
    const count = sns.length * elementCnt;
    const {nodeAddrOffset} = await requests.fetchPostConsumeNodeAddress({networkId, sns, count});
    return addressFromServer(nodeAddrOffset);
  } catch (failure) {
    const text = failureText(failure, {
      timeout: 'InquireLightOnServerTimeout',
      other: 'CanNotRequestNodeAddressFromServer',
    });
    say(text, {isError: true});
    return -1;
  }
}

/**
 * The address of a device that is about to be claimed: the server's, or one above all that the mesh has ever given away.
 * −1, after a word to the user where a server was asked, when there is none.
 */
export const getNewMeshAddress = async ({nodesFetched: nodes, ...request}: AddressRequest): Promise<number> =>
  request.isCloudLogin ? reserve({nodesFetched: nodes, ...request}) : newAddress({nodes, ...request});
