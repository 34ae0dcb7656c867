import type {PeerThread} from '../../../platform/peerNode/types';

/** What the list of threads hands to the pages of one. */
export interface ThreadPage {
  navigation: {goBack(): void};
  route: {params: {data: PeerThread}};
}
