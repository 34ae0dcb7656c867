// Whatever the app asks of the phone beyond what users do in the other steps. It matters only that the phone takes the call.

import {bleCentral} from '../../app/platform/bleCentral';
import {clipboard} from '../../app/platform/clipboard';
import {codeCamera} from '../../app/platform/codeCamera';
import {device} from '../../app/platform/device';
import {files} from '../../app/platform/files';
import {http} from '../../app/platform/http';
import {keepAwake} from '../../app/platform/keepAwake';
import {location} from '../../app/platform/location';
import {network} from '../../app/platform/network';
import {nfc} from '../../app/platform/nfc';
import {permissions} from '../../app/platform/permissions';
import {pickers} from '../../app/platform/pickers';
import {recorder} from '../../app/platform/recorder';
import {share} from '../../app/platform/share';
import {tcpServer} from '../../app/platform/tcpServer';
import {nothing} from './standIns/engine';
import {disk} from './standIns/files';

const LAMP = 'A4:C1:38:00:20:01';

/**
 * The order matters: the file must exist before it is appended to, copied, read or sent as part of
 * a form, so it is removed last. The copy is moved away and leaves the original for the reading.
 */
async function useFiles() {
  const {cache} = files.folders;
  const [path, copy] = [`${cache}/a folder/a file`, `${cache}/copy`];
  await files.makeFolder(`${cache}/a folder`);
  await files.write(path, 'text');
  await files.append(path, new Uint8Array(2));
  await files.copy(path, copy);
  await files.move(copy, `${cache}/moved`);
  await Promise.all([files.readText(path), files.readBytes(path), files.stat(path), files.list(cache)]);
  await http('https://cloud.vorenta.example', {form: [{name: 'file', path, fileName: 'a file'}]});
  await files.remove(path);
}

async function fillPhone() {
  const path = `${files.folders.cache}/large`;
  await files.write(path, new Uint8Array(3));
  // With room for 5 bytes, appending 5 must succeed, while 6 must be refused both as an append and
  // as a write. The results keep the order of the calls, whichever ends first.
  disk.room = 5;
  const all = await Promise.allSettled([
    files.append(path, new Uint8Array(5)),
    files.append(path, new Uint8Array(6)),
    files.write(path, new Uint8Array(6)),
  ]);
  // Given back before the results are judged, so that a failure here does not leave the disk full
  // for the others.
  disk.room = Number.POSITIVE_INFINITY;
  await files.remove(path);
  const results = all.map(({status}) => status).join();
  if (results !== 'fulfilled,rejected,rejected') throw new Error(`A full phone has ${results}.`);
}

/**
 * The keys become the names in the list of failures. A call may return a value, a promise or an
 * array of either, and it fails by throwing or rejecting.
 */
const calls: Record<string, () => unknown> = {
  useFiles,
  fillPhone,
  clipboard: () => clipboard.setText('text'),
  picture: () => codeCamera.decodePicture('/data/cache/picture'),
  buttons: () => device.setNavigationButtons('dark'),
  awake: () => [keepAwake.activate('a'), keepAwake.deactivate('a')],
  location: () => location.switchOn(),
  // Listening returns the function that ends it, which is called at once.
  network: () => [network.wifi(), network.onChange(nothing)()],
  permissions: () => [permissions.check('camera'), permissions.openSettings()],
  async questions() {
    // One permission is asked for twice at the same time, and both questions must get their
    // answer.
    const names = ['camera', 'bluetoothScan', 'bluetoothScan', 'microphone'] as const;
    const answers = await Promise.all(names.map(permissions.request));
    if (!answers.every(Boolean)) throw new Error(`The user has permitted all, but the app heard ${answers}.`);
  },
  photo: () => pickers.photo(),
  document: () => pickers.document(),
  share: () => share.text('text', 'title'),
  async sound() {
    await recorder.start(16_000, nothing);
    await recorder.stop();
  },
  async tag() {
    await nfc.discover({found: nothing, missing: nothing, disabled: nothing, failed: nothing, promptNeeded: nothing});
    await nfc.stop();
  },
  server: () => tcpServer.listen(8080, {received: nothing}),
  bluetooth: () => [bleCentral.enable(), bleCentral.state(), bleCentral.isConnected(LAMP)],
  // Connecting twice in turn shows that a link can be made again after it was given up. The third
  // time both calls are made together: the connection must then be rejected, and no link may
  // remain.
  async links() {
    await bleCentral.connect(LAMP);
    await bleCentral.disconnect(LAMP);
    await bleCentral.connect(LAMP);
    await bleCentral.disconnect(LAMP);
    const [late] = await Promise.allSettled([bleCentral.connect(LAMP), bleCentral.disconnect(LAMP)]);
    if (late.status === 'fulfilled' || (await bleCentral.isConnected(LAMP)))
      throw new Error('The phone has kept a link that was given up at once.');
  },
};

/** Names of the doors that failed, and why. */
export async function askAllDoors(): Promise<string[]> {
  // All doors are asked at the same time, and each catches its own error, so one failure neither
  // stops nor hides the others.
  const failed = await Promise.all(
    Object.entries(calls).map(async ([name, call]) => {
      try {
        // Awaiting an array does not wait for the promises in it. Flattening turns a single result
        // and an array alike into one list to wait for, so the three promises of bluetooth are all
        // awaited.
        await Promise.all([await call()].flat());
        return [];
      } catch (error) {
        return [`${name}: ${error}`];
      }
    }),
  );
  // Doors that worked gave empty arrays, which vanish here: an empty list and one with a message
  // leave just the message.
  return failed.flat();
}
