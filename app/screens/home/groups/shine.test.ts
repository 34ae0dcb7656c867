/*
 * Checks how the reports of single lamps add up to the state of their group. Two tables feed
 * made-up reports to `shineOf` and `silenceOf`; the last test runs a simulated home, where a
 * command is out before all lamps have reported back. The group's own record is what remains to be
 * shown while lamps have told nothing.
 */
import {expect, test} from 'vitest';
import {lose, openHome, timeOf} from '../../../../simulator/radio/testHome';
import {VorentaController} from '../../../cloud/vorenta';
import type {MeshGroup} from '../../../common/records';
import {pass} from '../../../runtime/testPhone';
import {sampleGroup, sampleMesh, sampleNode} from '../../../store/device/sampleMesh';
import {type Shine, shineOf, silenceOf} from './shine';

const lit = (l: number) => ({isOn: true, l});
const dark = {isOn: false, l: 60};
const given = {isSilent: true};

// The group was left on at 80. Levels 79 and 81 both lie within 1 of that and give 80, whereas 95
// and 30 give a range. A dark lamp's 60 never counts.
test.each<[string, {isOn?: boolean; l?: number; isSilent?: boolean}[], Shine]>([
  ['as it was left until a lamp has told', [{}, {}], {isOn: true, level: 80}],
  ['off when all that have told are', [dark, {}], {isOn: false, level: 80}],
  ['on while one lamp is, and as bright as that one', [dark, lit(30)], {isOn: true, level: 30}],
  ['as bright as all that are on, though each rounds in its own way', [lit(79), lit(81)], {isOn: true, level: 80}],
  ['between the levels of lamps that differ', [lit(95), lit(30)], {isOn: true, level: 95, lowest: 30}],
  ['off when the one that was on is heard no more', [dark, {...lit(30), ...given}], {isOn: false, level: 80}],
  ['as it was last when nobody is heard any more', [{...lit(30), ...given}], {isOn: true, level: 30}],
])('a group is %s', (_, lamps, shine) => {
  const group = sampleGroup('Hall', {onOff: 1, level: 80}, 1, 2);
  const nodes = [...lamps.map(({l}, i) => sampleNode(i + 1, {l})), sampleNode(3)];
  // A report is split as in the store: `l` belongs to the node, the rest to the online entry. The
  // last lamp, address 3, is on but outside the group, so counting it by mistake would turn the
  // rows that expect off into on.
  const meshOnline = [...lamps, lit(50)].map(({l: _, ...told}, i) => ({macAddress: nodes[i].m, ...told}));
  expect(shineOf(group, sampleMesh(1, {b_virtual_screens: nodes}), {meshOnline})).toEqual(shine);
});

// Offline needs both a link and every member silent. One lamp without a report is enough for
// unheard, and one that is online ends the silence.
test.each([
  ['heard while one lamp is', [{isOnline: true}, {isSilent: true}], true, undefined],
  ['unheard until the first lamp has told', [{}, {isSilent: true}], true, 'unheard'],
  ['offline when all lamps have been given up', [{isSilent: true}, {isSilent: true}], true, 'offline'],
  ['unheard without a link', [{isSilent: true}, {isSilent: true}], false, 'unheard'],
])('a group is %s', (_, lamps, connected, silence) => {
  const nodes = [1, 2].map((a) => sampleNode(a));
  const meshOnline = lamps.map((told, i) => ({macAddress: nodes[i].m, ...told}));
  const mesh = sampleMesh(1, {b_virtual_screens: nodes});
  expect(silenceOf(sampleGroup('Hall', {}, 1, 2), mesh, {meshOnline, connected})).toBe(silence);
});

test('a room is as it was told while its last lamps have yet to say so', async () => {
  const home = await openHome(100, lose);
  // Looked up by name at each call, so that every check sees the current record of the group.
  const room = () => home.mesh().b_screen_groups.find(({name}) => name === 'Floor 1') as MeshGroup;
  const shine = () => shineOf(room(), home.mesh(), home.device());
  const tell = (change: Partial<MeshGroup>) =>
    timeOf(VorentaController.changeGroupPower({...home.home(), group: {...room(), ...change}}));
  /** how many rows still show a lamp as it was before */
  const late = (isOn: boolean, level: number) =>
    home.mesh().b_virtual_screens.filter(({a, l}) => home.online(a)?.isOn === isOn && l === level).length;
  await tell({onOff: 1, level: 90});
  // A minute for the rows to catch up, so that those counted next as late are behind the new
  // command and not this one.
  await pass(60_000);
  await tell({onOff: 1, level: 40});
  // More than 10 rows still say 90, yet no range from 40 to 90 is shown: the levels of lamps with
  // a late order are left out.
  expect([shine(), late(true, 90)]).toEqual([{isOn: true, level: 40}, expect.toSatisfy((count) => count > 10)]);
  await pass(60_000);
  await tell({onOff: 0});
  // Here the late order's `isOn` overrides what those lamps last told; with none on, the level
  // comes from the group's record.
  expect([shine(), late(true, 40)]).toEqual([{isOn: false, level: 40}, expect.toSatisfy((count) => count > 10)]);
});
