import type {Actions} from '../cloud/actions';
import type {MeshView} from '../store/view';
import {LOG} from '../utils/log';
import type {Timers} from './timers';

/** What the parts of the runtime share. */
export interface Context {
  /** the store as it stands now */
  view(): MeshView;
  actions: Actions;
  timers: Timers;
  /** Another app is in front, and the user is asked nothing. */
  isAway(): boolean;
  /** The same, and nobody waits for an order either: timers stand still, and nothing of the phone may be used on. */
  isResting(): boolean;
}

export const log = LOG.extend('MESH');
