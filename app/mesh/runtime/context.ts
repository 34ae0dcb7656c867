import type {Actions} from '../../cloud/actions';
import {LOG} from '../../utils/log';
import type {Timers} from './timers';
import type {MeshView} from './view';

/** What the parts of the runtime share. */
export interface Context {
  /** the store as it stands now */
  view(): MeshView;
  actions: Actions;
  timers: Timers;
}

export const log = LOG.extend('MESH');
