import {expect, test, vi} from 'vitest';
import {createBuilding} from '../../../../simulator/building/building';
import {createNfc} from '../../../../simulator/building/doors/nfc';
import {createScenario} from '../../../../simulator/building/scenarios';
import {createTag} from '../../../../simulator/building/tag';
import {answerOf} from '../../../cloud/scriptedServer';
import {provide} from '../../../platform/backing';
import type {HttpAnswer} from '../../../platform/http/types';
import {toasts} from '../../../platform/toasts';
import type {MeshView} from '../../../store/view';
import {createInquiry, type Inquired} from './inquiry';

const LAMP = 'A4:C1:38:00:20:01';

/** The server answers when it is told to, by the serial that was asked for. */
function openInquiry() {
  const asked = new Map<string, (answer: HttpAnswer) => void>();
  provide({
    http: (url) =>
      new Promise((resolve) => {
        asked.set(new URL(url).searchParams.get('sn') ?? '', resolve);
      }),
  });
  const seen: Inquired[] = [];
  const said = vi.fn();
  const end = toasts.host({overlay: (toast) => said(toast?.text1)});
  const view = () => ({isCloudLogin: true}) as MeshView;
  return {asked, seen, said, end, ...createInquiry({view, changed: (device) => seen.push(device)})};
}

const answerFor = (name: string) =>
  answerOf({data: {username: `${name}@harbour.example`, network: {name}, device: {nodeType: 'light'}}});

test.each([
  ['0a1b2c3d4e5f', '0A1B2C3D4E5F'],
  [' 0A-1B-2C-3D-4E-5F', '0A1B2C3D4E5F'],
  [`01020A1B2C3D4EFF${'0'.repeat(24)}`, '0A1B2C3D4E01'],
  ['https://harbour.example/devices/0a1b2c3d4e5f', undefined],
  ['', undefined],
])('the code "%s" asks for the serial %s', (text, serial) => {
  const {inquire, asked, said, seen, end} = openInquiry();
  void inquire(text);
  expect([...asked.keys()]).toEqual(serial ? [serial] : []);
  expect(said.mock.calls).toEqual(serial ? [] : [['Invalid device']]);
  expect(seen.length).toBe(serial ? 1 : 0);
  end();
});

test('no owner ever stands beside the MAC of another device', async () => {
  const {inquire, asked, seen, said, end} = openInquiry();
  const first = inquire('0A1B2C3D4E01');
  const second = inquire('0A1B2C3D4E02');
  asked.get('0A1B2C3D4E02')?.(answerFor('Quay'));
  await second;
  asked.get('0A1B2C3D4E01')?.(answerFor('Mole'));
  await first;
  const quay = {mac: '0A:1B:2C:3D:4E:02', username: 'Quay@harbour.example', meshName: 'Quay', nodeType: 'light'};
  expect(seen.at(-1)).toEqual(quay);
  const third = inquire('0A1B2C3D4E03');
  asked.get('0A1B2C3D4E03')?.(answerOf([{error: 'This device is not known.'}], 404));
  await third;
  expect([seen.at(-1), said.mock.lastCall]).toEqual([{mac: '0A:1B:2C:3D:4E:03'}, ['This device is not known.']]);
  end();
});

test('the tag of a device leads to its serial, and one that does not answer is tapped again', async () => {
  const building = createBuilding(createScenario('fresh').building);
  const nfc = createNfc();
  const {readTag, asked, said, end} = openInquiry();
  provide({nfc});
  const tag = await createTag(building, building.device(LAMP));
  nfc.hold(tag);
  building.order({kind: 'refused', of: 'tagRead', times: 1});
  expect([await readTag(tag), said.mock.lastCall]).toEqual([false, ['Failed, please tap the device again']]);
  expect([await readTag(tag), ...asked.keys()]).toEqual([true, LAMP.replaceAll(':', '')]);
  end();
});
