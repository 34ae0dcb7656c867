import {files} from '../files';
import {checkBody} from './checkBody';
import {httpWith} from './request';

// The phone reads the file itself while it sends.
export const http = httpWith(async ({path, fileName, type = 'application/octet-stream'}) => {
  const reference: unknown = {uri: await files.uri(path), name: fileName, type};
  return reference as Blob;
}, checkBody);
