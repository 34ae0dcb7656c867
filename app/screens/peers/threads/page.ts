import type {PeerThread} from '../../../platform/peerNode/types';
import type {useHiddenTabBar} from '../../../shell/useHiddenTabBar';

/** What the list of threads hands to the pages of one. */
export interface ThreadPage {
  navigation: Parameters<typeof useHiddenTabBar>[0] & {goBack(): void};
  route: {params: {data?: PeerThread}};
}

/** The node knows none of this id, and the page then says so. */
const none: PeerThread = {id: '', key: '', name: '', peer_count: 0, initiator: ''};

export const threadOf = ({params}: ThreadPage['route']): PeerThread => params.data ?? none;
