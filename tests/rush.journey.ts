/*
 * Plays a burst of 20 switch presses and 30 slider moves on five lamps inside the page, then
 * checks that everything ends at the last choice. The function that runs in the page keeps its own
 * tally of what was chosen and hands it back as the expected result. That result is compared with
 * the controls and with the light of the simulated lamps, and with the controls once more after a
 * pause. One journey does so over Bluetooth, the other over the cloud, where the nodes of the
 * server must agree too.
 */
import {expect} from 'vitest';
import {site} from '../simulator/building/site';
import {type App, journey} from './app';
import {controlsOf, macsOf, openHome, untilShines} from './home';

const {account} = site();

/** How often each of the five switches is pressed: 20 times in all. */
const TAPS = [3, 5, 4, 3, 5];
/**
 * With the 20 presses this makes 50 steps, one about every 100 ms over the 5000 ms.
 */
const SLIDES = 30;
const RUSH_MS = 5000;

interface Lamp {
  name: string;
  mac: string;
  channels: number;
}

/**
 * Runs in the page, as no hand moved from outside is so quick. Gives what was chosen last for each lamp: they begin dark,
 * and whoever raises the level of one that is off wants light.
 */
async function rush({names, taps, slides, ms}: {names: string[]; taps: number[]; slides: number; ms: number}) {
  const control = (role: string, name: string) =>
    document.querySelector<HTMLElement>(`[role=${role}][aria-label="${name}"]`) as HTMLElement;
  // The level of 100 matters: a first slide to 37 is no raise, so a lamp that is off stays off.
  const chosen = names.map(() => ({isOn: false, level: 100}));
  const steps: (() => void)[] = [];
  for (let i = 0; i < slides; i++) {
    steps.push(() => {
      const slider = control('slider', names[i % names.length]);
      const {left, width, top, height} = slider.getBoundingClientRect();
      // Gives 1, 37, 74, 11 and so on. The first would be 0, which is lifted to 1, so no slide
      // asks for darkness.
      const level = (i * 37) % 100 || 1;
      // Leaves 12 px free at both ends of the slider: at a width of 224, level 50 lies 112 px from
      // the left edge.
      const place = {clientX: left + 12 + ((width - 24) * level) / 100, clientY: top + height / 2};
      for (const type of ['mousedown', 'mouseup']) {
        slider.dispatchEvent(new MouseEvent(type, {bubbles: true, cancelable: true, buttons: 1, ...place}));
      }
      const lamp = chosen[i % names.length];
      // Has to come before the new level is noted, as it compares with the old one: from 1 to 85
      // lights a lamp that is off, from 85 to 70 does not.
      lamp.isOn ||= level > lamp.level;
      lamp.level = level;
    });
  }
  // Between the slides, so that every lamp is pressed and dimmed by turns.
  taps.forEach((count, lamp) => {
    for (let tap = 0; tap < count; tap++) {
      // Spreads the presses evenly over a list that grows meanwhile: the 3 presses of the first
      // lamp go to places 5, 15 and 26. The tally changes when a step runs, not here, so it
      // follows the final order.
      steps.splice(Math.floor((steps.length * (tap + 0.5)) / count), 0, () => {
        control('switch', names[lamp]).click();
        chosen[lamp].isOn = !chosen[lamp].isOn;
      });
    }
  });
  for (const step of steps) {
    step();
    await new Promise((resolve) => setTimeout(resolve, ms / steps.length));
  }
  return chosen;
}

async function rushThrough(app: App, lamps: Lamp[]) {
  const names = lamps.map(({name}) => name);
  await controlsOf(app, names[0]).isReady();
  const chosen = await app.page.evaluate(rush, {names, taps: TAPS, slides: SLIDES, ms: RUSH_MS});
  const wanted = lamps.map((lamp, place) => ({...lamp, ...chosen[place]}));
  for (const {name, isOn, level} of wanted) await controlsOf(app, name).untilShown(isOn, level);
  // All channels of a lamp are expected at the same level, and at 0 where it is off, whatever
  // level its slider keeps.
  await untilShines(
    app,
    Object.fromEntries(wanted.map(({mac, channels, isOn, level}) => [mac, Array(channels).fill(isOn ? level : 0)])),
  );
  // Nothing that comes late changes it again.
  await app.page.waitForTimeout(7000);
  for (const {name, isOn, level} of wanted) await controlsOf(app, name).untilShown(isOn, level);
  return wanted;
}

journey('five lamps end at the last choice, over Bluetooth', {scenario: 'furnished'}, async (app) => {
  await openHome(app, 'Single');
  const lamps = [1, 2, 3, 4, 5].map((channels) => {
    const mac = `A4:C1:38:00:10:0${channels}`;
    return {name: mac, mac, channels};
  });
  await rushThrough(app, lamps);
});

journey('five lamps end at the last choice, over the cloud', {scenario: 'site'}, async (app) => {
  await openHome(app, 'Single', account);
  const names = ['Entrance 1', 'Entrance 2', 'Entrance 3', 'Entrance 4', 'Entrance 5'];
  const macs = macsOf(app, names);
  const wanted = await rushThrough(
    app,
    names.map((name, place) => ({name, mac: macs[place], channels: [1, 1, 2, 2, 3][place]})),
  );
  // Looked up in the order of the names, since the comparison below goes by place.
  const onServer = macs.map((mac) => app.cloud.state.nodes.find(({macAddress}) => macAddress === mac));
  expect(onServer.map((node) => [node?.onOff, node?.level])).toEqual(wanted.map(({isOn, level}) => [isOn, level]));
});
