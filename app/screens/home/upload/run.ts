// What the steps of one upload share.

import type {Actions} from '../../../cloud/actions';
import {session} from '../../../cloud/session';
import {isSameNetwork} from '../../../common/networkKey';
import type {MeshConfig} from '../../../common/records';
import type {RootState} from '../../../store/rootReducer';
import {isUnanswered, serverFailure} from '../../../store/serverFailure';
import {LOG} from '../../../utils/log';
import {say} from '../../../utils/say';
import {deletedNetworks, isNewNetwork, ownMeshes} from './waiting';

export interface UploadContext {
  getState(): RootState;
  actions: Actions;
  /** what is being sent */
  show(line: string): void;
  /** The app has begun it by itself. */
  isUnasked?: boolean;
}

/**
 * `told`: what is left was refused. `open`: the server did not always answer, and is worth another try. `gone`: it cannot be
 * reached.
 */
export type UploadEnding = 'told' | 'open' | 'gone';

export type UploadRun = ReturnType<typeof createRun>;

export const log = LOG.extend('HOME');

/** of single requests */
export const PATIENCE = {msTimeout: 9000};
export const TOLD_MS = 3000;
/** A server that was silent so often has gone: all that is left waits for the next upload. */
const MOST_SILENT = 2;

export function createRun({getState, actions, show, isUnasked}: UploadContext) {
  const isSameLogin = session();
  let silent = 0;

  return {
    actions,
    show,
    isUnasked,
    meshes: () => ownMeshes(getState().device.ndata),
    deletedNetworks: () => deletedNetworks(getState().device.ndata),
    newNetworks: () => ownMeshes(getState().device.ndata).filter((mesh) => isNewNetwork(mesh, getState())),
    /** The record as the steps so far have left it. */
    latest: (mesh: MeshConfig): MeshConfig => getState().device.ndata.find((each) => isSameNetwork(each, mesh)) ?? mesh,
    isOver: () => silent >= MOST_SILENT || !isSameLogin(),
    ending: (): UploadEnding => (silent >= MOST_SILENT ? 'gone' : silent ? 'open' : 'told'),

    /** To be told of every failure. `about` begins what the user reads when the server gives a reason. */
    failed(failure: unknown, request: string, about?: string): void {
      if (isUnanswered(failure)) silent++;
      const {error} = serverFailure(failure);
      if (error && about) {
        say(`${about} ${error}`, {isError: true, ms: TOLD_MS});
        log.error(`${about} ${error}`);
      } else log.warn(request, failure);
    },
  };
}
