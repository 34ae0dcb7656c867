/*
 * Plays presses and slides against a group control in a made-up home, and checks what goes out,
 * what the user is told and what the store holds afterwards. Each test acts through control, lets
 * time pass or answers a request by its place in the list, and only then reads the outcome. Server
 * requests and mesh messages are looked at separately. The last two tests need no control and
 * check the limit on the sum of channels.
 */
import {expect, it} from 'vitest';
import {sumLimitOf, withinSum} from '../shared/sumLimit';
import {shown, startHome} from '../shared/testHome';
import {createGroupControl} from './groupControl';

function startPage(furniture?: Parameters<typeof startHome>[0]) {
  const home = startHome(furniture);
  return {...home, control: createGroupControl(home.context), standing: () => home.context.wishes.of('#7')};
}

/**
 * Anchored at the start only, so the rest of the wording is free. The total of 3 gateways is the 1
 * online and 2 offline of the table below.
 */
const STRATEGY = /^\(Group\)Hall: Controlling by web/;
const GATEWAYS = /^Total gateways: 3, Online: 1, Offline: 2: Some gateways/;

// The last two columns are the texts for the switch and for the level. They differ for a group
// without lamps, where only the refused level names the group.
it.each([
  ['driven by a strategy', {hall: {hasActiveLink: true}}, STRATEGY, STRATEGY],
  ['with offline gateways', {hall: {gatewayOnlineCnt: 1, gatewayOfflineCnt: 2}}, GATEWAYS, GATEWAYS],
  ['without lamps', {hall: {totalCnt: 0}}, /^No device in this group$/, /^Hall: No device in this group$/],
  ['without a link into the mesh', {isLocal: true, connected: false}, /^Not yet connected/, /^Not yet connected/],
])('a group %s is told nothing, and the user why', async (_, furniture, forSwitch, forLevel) => {
  const {control, hall, requests, told, pass} = startPage(furniture);
  control.switchTo(hall(), false);
  await pass(1000);
  control.dim(hall(), 30);
  await pass(1000);
  // Two texts in all, so each refusal speaks exactly once, and nothing reaches the server or the
  // mesh.
  expect([requests(), told(), shown.length]).toEqual([[], [], 2]);
  expect(shown[0]).toMatch(forSwitch);
  expect(shown[1]).toMatch(forLevel);
});

it('the first press goes out at once, those that follow are gathered, and a slide does not wait', async () => {
  const {control, hall, requests, answer, pass} = startPage();
  control.dim(hall(), 81, true);
  await answer(0);
  for (const level of [82, 83]) control.dim(hall(), level, true);
  // Counted from the answer to 81: at 490 ms the gathered presses are still held, and by 510 ms
  // they have gone out as 83 alone, so 82 is never sent.
  await pass(490);
  expect(requests()).toHaveLength(1);
  await pass(20);
  await answer(1);
  // Without the step flag this counts as a slide, so it needs no waiting before its answer.
  control.dim(hall(), 40);
  await answer(2);
  expect(requests().map(([, body]) => body)).toEqual([81, 83, 40].map((level) => expect.objectContaining({level})));
  expect(hall().level).toBe(40);
});

it('a level chosen right before the switch is not lost', async () => {
  const {control, hall, requests, answer} = startPage();
  control.dim(hall(), 30, true);
  control.switchTo(hall(), false);
  await answer(0);
  // The lamps hear only that they go off; the level of 30 travels in a second request that notes
  // it in the group.
  expect(requests()).toMatchObject([
    ['POST /group/ctrl', {groupId: 7, onOff: false}],
    ['PUT /group', {groupId: 7, onOff: false, level: 30}],
  ]);
  await answer(1);
  expect(hall()).toMatchObject({onOff: 0, level: 30});
});

it('over Bluetooth one message switches the members, and their records follow', async () => {
  const {control, hall, lamp, isOn, told, pass} = startPage({isLocal: true, hall: {onOff: 0, level: 60}});
  control.switchTo(hall(), true);
  await pass(2000);
  expect(told()).toEqual([0xc001]);
  // Lamp 3 stays off and keeps its 80, while lamps 1 and 2 take over the 60 of the group.
  expect([isOn(1), isOn(2), isOn(3)]).toEqual([true, true, false]);
  expect([lamp(1).l, lamp(2).l, lamp(3).l]).toEqual([60, 60, 80]);
});

it('shifting the channels leaves lamps as bright as they are, whatever the group was told last', async () => {
  const {control, hall, lamp, pass} = startPage({isLocal: true, hall: {level: 90}, lamps: {l: 30}});
  control.adjust(hall(), {ratios: [50, 100]});
  await pass(2000);
  // Only ratios were asked for, so the level comes from the lamps: the group's 90 gives way to
  // their 30.
  expect([lamp(1).l, lamp(1).cl, hall().level]).toEqual([30, [50, 100], 30]);
});

it('a group that others have dimmed comes back as it was switched off', async () => {
  const {control, hall, lamp, pass} = startPage({isLocal: true, hall: {level: 90}, lamps: {l: 30}});
  control.switchTo(hall(), false);
  await pass(2000);
  // Going off notes the 30 the lamps really had, not the recorded 90, so switching on again brings
  // back 30.
  expect(hall()).toMatchObject({onOff: 0, level: 30});
  control.switchTo(hall(), true);
  await pass(2000);
  expect([hall().level, lamp(1).l]).toEqual([30, 30]);
});

it('closing the dialog keeps channels and transition time, whatever is pressed meanwhile', async () => {
  const {control, hall, requests, answer, pass} = startPage();
  control.adjust(hall(), {ratios: [50, 100, 100, 100, 100], transitionMs: 250}, true);
  // Not awaited yet, because the adjustment before it is still unanswered; keeping comes second in
  // the requests, ahead of the switch.
  const kept = control.keep(hall(), 250);
  await answer(0);
  await kept;
  control.switchTo(hall(), false);
  await answer(1);
  await answer(2);
  await pass(0);
  expect(requests()).toMatchObject([
    ['POST /group/ctrl', {levels: [50, 100, 100, 100, 100], transitionTime: 250}],
    ['PUT /group', {chnCfg: {chn: [50, 100, 100, 100, 100]}, transitionTime: 250}],
    ['POST /group/ctrl', {onOff: false, transitionTime: 250}],
  ]);
});

// Channel 0 is moved each time. In the first row the others take 180 of 250, which leaves 70. In
// the next two they already take 300: going from 100 down to 90 is allowed, while 50 stays put
// instead of being cut.
it.each([
  ['goes up as far as the limit allows', [60, 60, 60, 60], 90, 250, 70],
  ['may always go down', [100, 100, 100, 100], 90, 250, 90],
  ['is not taken down by the limit', [50, 100, 100, 100], 90, 250, 50],
  ['is free without a limit', [60, 60, 60, 60], 90, Number.POSITIVE_INFINITY, 90],
])('a channel %s', (_, ratios, wanted, limit, value) => {
  expect(withinSum(ratios, 0, wanted, limit)).toBe(value);
});

it('only groups of the server have a limit that somebody has set', () => {
  const {hall} = startPage();
  // Taking the id away gives Infinity, the same value that stands for no limit in the table above.
  expect([sumLimitOf(hall(), true), sumLimitOf({...hall(), id: undefined}, true)]).toEqual([500, Infinity]);
});
