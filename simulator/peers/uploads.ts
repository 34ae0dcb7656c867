// Gateways take app packages by HTTP. In place of a package any file will do that tells whose it is, in JSON.

import {type Upload, upload} from '../../app/platform/fileServer/upload';
import type {Files} from '../../app/platform/files/types';
import type {PackageFacts} from '../../app/platform/packageReader/types';
import type {TcpPeer} from '../../app/platform/tcpServer/types';
import {serveLan} from '../lan';

const FOLDER = '/sdcard/FileServerUpload';
const FILE_SERVER = 8080;

interface AppPackage extends PackageFacts {
  version?: string;
}

export const ownPackage: PackageFacts = {packageId: 'org.sample.house', certificate: 'aa'};

export function readPackage(text: string): AppPackage | undefined {
  try {
    return JSON.parse(text);
  } catch {
    return undefined;
  }
}

export const isOwn = (found: AppPackage | undefined): found is AppPackage =>
  found?.packageId === ownPackage.packageId && found.certificate === ownPackage.certificate;

/** What comes of an upload where it is not to succeed. */
export type UploadFault = 'refused' | 'silent' | 'broken';

/** `taken` gets the text of each whole file. Returns how to end it. */
export function takeUploads(
  server: string,
  ip: string,
  {fault, taken}: {fault(): UploadFault | undefined; taken(text: string): void},
): () => void {
  const uploads = new Map<TcpPeer, Upload>();
  const parts = new Map<string, number[]>();
  const files = {
    makeFolder: async () => undefined,
    write: async (path) => void parts.set(path, []),
    append: async (path, content) => void parts.get(path)?.push(...(content as Uint8Array)),
    move: async (from) => taken(new TextDecoder().decode(Uint8Array.from(parts.get(from) ?? []))),
    remove: async (path) => void parts.delete(path),
  } as Partial<Files> as Files;
  const answer = (peer: TcpPeer) => (text: string) => {
    if (fault() === 'silent') return;
    const words = fault() === 'refused' ? 'fail' : text;
    if (fault() !== 'broken') peer.write(new TextEncoder().encode(`HTTP/1.1 200 OK\r\n\r\n${words}`));
    peer.close();
  };
  return serveLan(server, `${ip}:${FILE_SERVER}`, {
    received(peer, data) {
      const accept = (folder: string, name: string) =>
        folder === FOLDER && name === 'upgrade.apk' && !fault() ? `${folder}/${name}` : undefined;
      const current = uploads.get(peer) ?? upload(files, accept, answer(peer));
      uploads.set(peer, current);
      void current.received(data);
    },
    closed: (peer) => void uploads.delete(peer),
  });
}
