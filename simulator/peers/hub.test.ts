// @vitest-environment node
import {expect, test, vi} from 'vitest';
import {startServer} from '../cloud/testApp';
import {peerId} from './network';
import {connectNode} from './remoteNode';

test('apps in several browsers share threads and hear each other', async () => {
  const {address} = await startServer();
  const [ann, bob] = ['Ann', 'Bob'].map((name) => connectNode(address, {id: peerId(name), seed: 's'}));
  await expect(ann.threads()).rejects.toThrow('node is stopped');
  for (const node of [ann, bob]) await node.launch('');
  const {id} = await ann.addThread('crenvia', '1');
  const heard = vi.fn();
  const added = vi.fn();
  bob.onFileAdded(added);
  await bob.syncAccount(0);
  const end = await bob.subscribe(id, heard);
  await ann.publish(id, 'Hello');
  await ann.addFile(btoa('content'), id, 't');
  await vi.waitFor(() => expect([heard.mock.calls, added.mock.calls.length]).toEqual([[['Hello']], 1]));
  const [{files}] = await bob.files(undefined, '', 1);
  expect(await bob.fileContent(files[0].file.hash)).toBe('content');
  end();
  await ann.publish(id, 'again');
  expect((await bob.peers()).map(({peer}) => peer)).toContain(peerId('Ann'));
  expect(heard).toHaveBeenCalledOnce();
});
