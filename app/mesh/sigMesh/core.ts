import type {MeshModule} from '../../common/meshModule';
import type {MeshStack} from '../../platform/meshStack/types';
import type {Questions} from '../../utils/questions';
import {INTERVAL_MS} from '../stack/queue';
import type {CommandQueue} from './commandQueue';
import {sigConstants} from './constants';

/** Stands for a key until a mesh has given its own; a stack is never started with it. */
export const NO_KEY = '-no key so far--';
const PROVISIONAL_ADDRESSES = 10_000;

/** What callers may overwrite, and what the parts of the driver tell each other. */
export const startState = () => ({
  DELAY_MS_COMMAND: INTERVAL_MS,

  hasOnlineStatusNotify: true,
  hasOnlineStatusNotifyRaw: false,
  isSetNodeGroupAddrReturnAddresses: false,
  useAddressesInsteadOfGroup: true,
  longCommandParams: true,
  needSceneSync: true,
  canMeshOta: false,
  passthroughMode: undefined as MeshModule['passthroughMode'],

  netKey: NO_KEY,
  appKey: NO_KEY,
  meshAddressOfApp: sigConstants.MESH_ADDRESS_MAX + Math.floor(Math.random() * PROVISIONAL_ADDRESSES),
  devices: [] as NonNullable<MeshModule['devices']>,
  provisionerSno: 0,
  provisionerIvIndex: 0,
  extendBearerMode: sigConstants.EXTEND_BEARER_MODE.NONE,

  isClaiming: false,
  /** A sound frame went out, and no change of the effect has waited for it yet. */
  isSceneCadenceBusy: false,
  /** Sound frames may go out. */
  allowSceneCadence: true,
  isCreatingSceneParList: false,
  sceneParList: [] as number[][],
  lastSceneSyncMeshAddress: undefined as number | undefined,
});

type Added =
  | 'sendCommandRsp'
  | 'clearCommandFifo'
  | 'getCommandQueueLength'
  | 'checkSystemLocation'
  | 'resetExtendBearerMode'
  | 'removeDeviceByMesh'
  | 'replaceMeshSetting';

export type SigDriver = MeshModule &
  typeof sigConstants &
  ReturnType<typeof startState> &
  Required<Pick<MeshModule, Added>> & {getCmdRspTimeoutMs(retryCnt?: number): number};

/** What every part of the driver is built on. The driver's fields are read at each use, since callers overwrite them. */
export interface Core {
  driver: SigDriver;
  stack: MeshStack;
  queue: CommandQueue;
  /** Ends when the driver stops, so that nobody waits for ever. */
  questions: Questions;
}
