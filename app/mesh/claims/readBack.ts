import {config} from '../../configs/config';
import type {ClaimContext} from './context';

const FIRST_PAGE = 10;

/** Learns from the server what it has made of a claim: the network, and then as many groups as are known. */
export function readBack({view, actions}: Pick<ClaimContext, 'view' | 'actions'>): void {
  const {mesh} = view();
  const {oldAppServerAddr, oldAppLoginName} = config;
  const pageSize = Math.max(FIRST_PAGE, mesh?.b_screen_groups.length ?? 0);
  actions.getDevConfig({
    meshCloudId: mesh?.cloudId,
    resolved: () => actions.updateDisGroup({pageSize}, {oldAppServerAddr, oldAppLoginName}),
  });
}
