// The threads that phones and gateways share where there is no server.

import type {PeerFile} from '../../platform/peerNode/types';
import {p2pService, readFile, readFiles, textToBase64} from '../services/p2pService';
import {local, request} from './creators';

interface FileToAdd {
  thread: string;
  data: unknown;
  dataIsBase64?: boolean;
  caption?: string;
}

const toBase64 = ({data, dataIsBase64}: FileToAdd) => {
  if (typeof data !== 'string') return textToBase64(JSON.stringify(data));
  return dataIsBase64 ? data : textToBase64(data);
};

export const p2pActions = {
  setTextileInitStatus: local('SET_TEXTILE_INIT_STATUS'),
  setRelaysAuto: local('SET_RELAYS_AUTO'),
  setIpfsPeerConnecting: local('SET_IPFS_PEER_CONNECTING'),
  addIpfsNodesAppOta: local('ADD_IPFS_NODES_APP_OTA'),
  textileAccountGet: request(
    'TEXTILE_ACCOUNT_GET',
    (_: {needSave?: boolean}) => p2pService.accountGet(),
    ({needSave}) => ({data: {needSave}}),
  ),
  textileIpfsPeer: request('TEXTILE_IPFS_PEER', (_: object) => p2pService.ipfsPeer()),
  textileThreadslist: request('TEXTILE_THREADS_LIST', (_: object) => p2pService.threadsList()),
  textileMessagesAdd: request('TEXTILE_MESSAGES_ADD', p2pService.messagesAdd),
  textileMessagesList: request('TEXTILE_MESSAGES_LIST', p2pService.messagesList),
  textileFileUpdate: request('TEXTILE_FILE_UPDATE', async ({item}: {item: PeerFile}) => [await readFile(item)]),
  textileFilesList: request('TEXTILE_FILES_LIST', readFiles, ({thread}) => ({data: {thread}})),
  textileFilesAddData: request('TEXTILE_FILES_ADD', (file: FileToAdd) =>
    p2pService.filesAddData({thread: file.thread, caption: file.caption, base64: toBase64(file)}),
  ),
};
