// The object storage with the short-lived credentials that the server issues, which stay in force until others come.

import {objectStorage} from '../platform/objectStorage';
import type {StorageAccess} from '../platform/objectStorage/types';

interface Credentials {
  AccessKey: string;
  SecretKey: string;
  SecretToken: string;
}

interface ResumableUpload {
  bucketName: string;
  /** path of a file of the phone */
  sourceFile: string;
  /** its key in the bucket */
  ossFile: string;
}

/** bytes */
type ProgressListener = (progress: {sent: number; total: number}) => void;

let access: StorageAccess | undefined;
let running: AbortController | undefined;
const listeners = new Set<ProgressListener>();

function credentials(): StorageAccess {
  if (!access) throw new Error('The object storage has no credentials yet.');
  return access;
}

export const AliOSS = {
  /** The same with plain values. */
  initWithSigner: (AccessKey: string, SecretKey: string, endpoint: string): void =>
    AliOSS.initWithKey({AccessKey, SecretKey, SecretToken: ''}, endpoint),
  initWithKey({AccessKey, SecretKey, SecretToken}: Credentials, endpoint: string): void {
    access = {accessKeyId: AccessKey, accessKeySecret: SecretKey, securityToken: SecretToken || undefined, endpoint};
  },

  getBucketFiles: async (bucket: string, prefix = '') => objectStorage.list(credentials(), bucket, prefix),
  checkObjectExist: async (bucket: string, key: string) =>
    (await objectStorage.list(credentials(), bucket, key)).includes(key),
  deleteFile: async (bucket: string, key: string) => objectStorage.remove(credentials(), bucket, key),

  async resumableUpload({bucketName, sourceFile, ossFile}: ResumableUpload): Promise<void> {
    const own = new AbortController();
    running = own;
    const progress = (sent: number, total: number) => {
      for (const listener of listeners) listener({sent, total});
    };
    await objectStorage.upload(credentials(), bucketName, ossFile, sourceFile, {progress, signal: own.signal});
  },
  /** Ends the upload that began last. */
  cancleResumableTask: () => running?.abort(),

  addResumableUploadProgressListener: (listener: ProgressListener) => void listeners.add(listener),
  removeResumableUploadProgressListener: (listener: ProgressListener) => void listeners.delete(listener),
};
