import {expect, test, vi} from 'vitest';
import {AliOSS} from './aliOss';
import {scriptServer} from './scriptedServer';

test('an upload tells how far it is, and ends when it is given up', async () => {
  await expect(AliOSS.deleteFile('users', 'ann')).rejects.toThrow('credentials');
  AliOSS.initWithKey({AccessKey: 'id', SecretKey: 'secret', SecretToken: 't'}, 'https://region.example');
  const {asked, end} = scriptServer();
  const heard: number[] = [];
  const listen = ({sent}: {sent: number}) => void heard.push(sent);
  AliOSS.addResumableUploadProgressListener(listen);
  AliOSS.addResumableUploadProgressListener(listen);
  const upload = AliOSS.resumableUpload({bucketName: 'users', sourceFile: '/documents/me.png', ossFile: 'me.png'});
  await vi.waitUntil(() => asked.length);
  asked[0].onUploadProgress?.(5, 10);
  AliOSS.removeResumableUploadProgressListener(listen);
  asked[0].onUploadProgress?.(10, 10);
  expect([asked[0].url, heard]).toEqual(['https://users.region.example', [5]]);
  asked[0].signal?.addEventListener('abort', () => asked[0].fail());
  AliOSS.cancleResumableTask();
  await expect(upload).rejects.toBeTruthy();
  expect(asked).toHaveLength(1);
  end();
});
