// No package gives apps a node with accounts, threads and publish-subscribe: those for React Native are no longer kept.
export {missingPeerNode as peerNode} from './missing';
