import type {MeshModule} from '../../common/meshModule';

/** Lamps that tell who is there may have missed an order all the same: they are asked, unless their driver cannot. */
export const canAsk = ({hasOnlineStatusNotify, sendCommandRsp}: MeshModule): boolean =>
  !hasOnlineStatusNotify || !!sendCommandRsp;
