/*
 * Lets one claim by code and two by tag run against a server that refuses new nodes, and gathers
 * what is appended to the log files. The reasons must be found there, while neither the network's
 * secrets nor the device keys may be. Each claim gets simulated time to end before the next step.
 */
import {expect, test} from 'vitest';
import {createTag} from '../../../simulator/building/tag';
import {meshOpcodes} from '../../mesh/opcodes';
import {provide} from '../../platform/backing';
import {string2HexString} from '../../utils/hex';
import {flushLog} from '../../utils/log';
import {createResetAndClaim} from '../resets/resetAndClaim';
import {createTagClaim} from '../tags/tagClaim';
import {pass} from '../testPhone';
import {startClaiming} from './testClaims';

const [BY_CODE, BY_TAG] = ['A4:C1:38:00:10:10', 'A4:C1:38:00:10:11'];

test('claims that fail leave their reasons in the log, but no key', async () => {
  const lines: string[] = [];
  provide({files: {append: async (_, text) => void lines.push(String(text))}});
  const app = await startClaiming({isCloudLogin: true});
  app.cloud.refusals.set('addNode', 'refused');
  // The lamp that the server refuses is to be released again; this message is lost on the way.
  app.building.order({kind: 'lost', of: meshOpcodes.NODE_RESET});

  const page = createResetAndClaim({...app.context, mac: BY_CODE, btMac: BY_CODE, serverAddress: () => ''});
  await pass(6000);
  page.run();
  await pass(60_000);
  page.close();
  const claims = createTagClaim({...app.context, tell: () => undefined});
  for (const refuses of [false, true]) {
    if (refuses) app.building.order({kind: 'refused', of: 'tagWrite'});
    app.nfc.hold(await createTag(app.building, app.building.device(BY_TAG)));
    claims.found({id: `${BY_TAG.replaceAll(':', '')}02E0`});
    await pass(20_000);
  }
  await flushLog();

  // One case for all, so that a key in small hex digits is found as well.
  const log = lines.join('').toUpperCase();
  expect(log).toContain('NO ADDNODE');
  expect(log).toContain('THE TAG REFUSED');
  const {user_mesh_name, user_mesh_pwd} = app.mesh().c_client_config;
  const deviceKeys = [BY_CODE, BY_TAG].map((mac) => app.building.device(mac).membership?.deviceKey ?? 'none');
  // Each secret is looked for as plain text and as the hex digits of it.
  for (const key of [user_mesh_name, user_mesh_pwd].flatMap((text) => [text, string2HexString(text)])) {
    expect(log).not.toContain(key.toUpperCase());
  }
  for (const key of deviceKeys) expect(log).not.toContain(key);
});
