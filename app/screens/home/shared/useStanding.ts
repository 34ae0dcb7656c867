import {useSyncExternalStore} from 'react';
import type {Standing, Wishes} from './wishes';

/** What was asked of this lamp, group or area. Its controls are drawn again for no other. */
export const useStanding = <W extends object>({subscribe, of}: Wishes<W>, key: string): Standing<W> | undefined =>
  useSyncExternalStore(subscribe, () => of(key));
