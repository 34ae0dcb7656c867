import {t} from '../../app/configs/t';
import {createScenario} from '../../simulator/building/scenarios';
import {site} from '../../simulator/building/site';
import {enterBuilding} from './building';
import {askAllDoors} from './doors';
import {answerAsCloud} from './servers';
import {live} from './standIns/clock';
import {errors} from './standIns/engine';
import {serve, unplug} from './standIns/internet';
import {scans, tasks} from './standIns/radio';
import {alerts, appWindow, choose, emit, openWindow} from './standIns/reactNative';
import {find, labelOf, press, texts, touch, type, views} from './standIns/screen';
import {entries, reads} from './standIns/storage';
import {isNoticed, wrongCalls} from './wrongCalls';

const building = enterBuilding(createScenario('fresh').building);

interface Step {
  title: string;
  /** on another phone than the step before, with nothing stored */
  isNew?: boolean;
  /** of its Android */
  apiLevel?: number;
  /** what its key store refuses */
  refusedService?: string;
  run(): Promise<void>;
}

/**
 * The text must equal one whole entry of `texts`; a part of a longer line does not count.
 */
function see(text: string): void {
  if (!texts().includes(text)) throw new Error(`"${text}" is not shown, but ${texts().join(' | ').slice(0, 800)}`);
}

async function logIn(waitMs = 8000): Promise<void> {
  const {email, password} = site().account;
  await type('Email address', email);
  await type('Password', password);
  await press('Login');
  await live(waitMs);
}

/** The same numbers at each run, so that what fails fails again. */
function createDice(seed: number) {
  let state = seed;
  return (sides: number) => {
    // The product stays below 2^53, so it is exact. A seed of 7 gives 337897 first, and `dice(4)`
    // then 1. Each roll moves the state on, so one roll more or less changes all that follow. A
    // seed of 0 would stay 0 for ever.
    state = (state * 48271) % 2147483647;
    return state % sides;
  };
}

/** Presses a button of the newest alert. */
async function answer(button: Parameters<typeof choose>[0]): Promise<void> {
  choose(button);
  await live(500);
}

/** The areas are stored with the login, groups with their network. */
async function seeNetwork(): Promise<void> {
  see('Ground floor');
  await press('Group');
  see('Showroom');
}

async function seeStored(): Promise<void> {
  await seeNetwork();
  // Looks at the stored keys themselves, since a lost entry need not show on the page.
  const lost = [...entries.keys()].filter((key) => key.startsWith('damaged'));
  if (lost.length) throw new Error(`These entries could not be opened: ${lost.join(', ')}`);
}

const NETWORKS_LOST = 'The networks stored here cannot be read on this phone';
const LAMP = 'A4:C1:38:00:20:02';
const PRESSES = 500;
const ANDROID_9 = 28;

export const steps: Step[] = [
  {
    title: 'a login leads to the areas of the site',
    async run() {
      await logIn();
      see('Ground floor');
    },
  },
  {title: 'the login and the networks are there after a restart', run: seeStored},
  {
    title: 'a phone that refuses the key for good opens the app without the networks, when the user says so',
    refusedService: 'key_v1',
    async run() {
      await live(30_000);
      see('The phone does not open what this app has stored');
      await press('Begin anew');
      // The press only brings up an alert; the app goes on without the networks once that is
      // confirmed. What is stored has to survive this, as a later step expects login and networks
      // back.
      await answer('buttonPositive');
      await live(5000);
      see(NETWORKS_LOST);
    },
  },
  {
    title: 'it opens without a question from then on',
    refusedService: 'key_v1',
    run: async () => see(NETWORKS_LOST),
  },
  {
    title: 'login and networks are back as soon as the phone has the key again',
    run: seeNetwork,
  },
  {
    title: `${PRESSES} presses anywhere end nothing`,
    async run() {
      const dice = createDice(7);
      // Holds labels, not views, so two controls with the same label count as one thing pressed.
      const pressed = new Set<string>();
      for (let n = 0; n < PRESSES && !errors.length; n++) {
        const all = views().filter((view) => labelOf(view) && (view.props.role || view.props.onClick));
        const fresh = all.filter((view) => !pressed.has(labelOf(view)));
        // While there are labels not pressed yet, three rolls in four choose among them. The
        // fourth takes any control, which also leads back to pages already known. With nothing new
        // left, the dice are not rolled here.
        const list = fresh.length && dice(4) ? fresh : all;
        // With an empty list the remainder is NaN, so `view` is undefined and the next line ends
        // the step.
        const view = list[dice(list.length)];
        if (!view) throw new Error('There is nothing to press.');
        // Either would take away the login the rest of the presses need. The round is used up all
        // the same.
        if (/log out|delete account/i.test(labelOf(view))) continue;
        pressed.add(labelOf(view));
        await touch(view);
        await live(1500);
        // An answer can bring up the next alert, so this goes on until none is left.
        while (alerts.length) await answer(dice(2) ? 'buttonPositive' : 'buttonNegative');
        if (errors.length) throw new Error(`That was after the press on ${labelOf(view)}.`);
        if (!dice(9)) emit('hardwareBackPress');
        // About one round in forty, the old window ends after 0 or 200 ms, so both a quick and an
        // overlapping change occur.
        if (!dice(40)) openWindow(200 * dice(2));
      }
      // Without this, a run stuck on a page with few controls would pass as well.
      if (pressed.size < 50) throw new Error(`Only ${pressed.size} things could be pressed.`);
      if (scans.most > 1) throw new Error(`${scans.most} scans ran at once.`);
    },
  },
  {
    title: 'on Android 9 a login without a network says so, and one with it leads to the site',
    isNew: true,
    apiLevel: ANDROID_9,
    async run() {
      unplug();
      await logIn(500);
      see(`${t('NetworkLinkError')}【404】`);
      serve(answerAsCloud);
      await logIn();
      see('Ground floor');
    },
  },
  {title: 'on Android 9 both are there after a restart too', apiLevel: ANDROID_9, run: seeStored},
  ...[undefined, ANDROID_9].map((apiLevel) => ({
    title: `every door speaks to ${apiLevel ? 'Android 9' : 'a new phone'} as its packages want it`,
    apiLevel,
    async run() {
      // Not awaited at once, so that the ten seconds pass while the doors are still at work. The
      // failures come back as texts and are thrown together.
      const doors = askAllDoors();
      await live(10_000);
      const failed = await doors;
      if (failed.length) throw new Error(failed.join('\n'));
    },
  })),
  {
    title: 'calls that no phone takes are failures',
    async run() {
      const unnoticed = wrongCalls.filter((call) => !isNoticed(call));
      // Joining functions gives their source, so the message shows the very calls that went
      // unnoticed.
      if (unnoticed.length) throw new Error(`Nobody minds ${unnoticed.join(' and ')}.`);
    },
  },
  {
    title: 'a lamp is claimed and switched without an account',
    isNew: true,
    async run() {
      await press('Serverless mode');
      await answer('buttonPositive');
      await press('Device');
      await press('Add mesh');
      await press('SAVE');
      await live(3000);
      // The phone asks whether the app may look for devices.
      while (alerts.length) await answer('buttonPositive');
      await live(1000);
      await press('Claim device');
      await live(5000);
      await press(LAMP);
      await press('Confirm');
      await live(20_000);
      const lamp = building.device(LAMP);
      if (!lamp.membership) throw new Error('The lamp is in no network.');
      await press('Dimming');
      await press('Single');
      async function pressTwice() {
        // The list is made before the first press. A lamp that is off gives true, then false: the
        // first press must light it, the second put it out. It ends as it began, so this can run
        // again in the new window.
        for (const isOn of [!lamp.isOn, lamp.isOn]) {
          await touch(find(LAMP, 'switch'));
          await live(3000);
          if (lamp.isOn !== isOn)
            throw new Error(`The lamp is ${lamp.isOn ? 'on' : 'off'} after a press on its switch.`);
        }
      }
      await pressTwice();
      // The new window starts within the same running app, whose state in memory may be newer than
      // the stored one. Any read of an entry after this point therefore counts as a failure.
      const readsBefore = reads.count;
      openWindow();
      await live(5000);
      if (reads.count > readsBefore) throw new Error('A new window has read anew what the app goes on to change.');
      // `openWindow` has set the buttons to dark, so light can only come from the app telling the
      // new window again.
      if (appWindow.buttons !== 'light') throw new Error('The buttons of the system are dark on black.');
      await pressTwice();
      emit('appStateDidChange', {app_state: 'background'});
      await live(60_000);
      emit('appStateDidChange', {app_state: 'active'});
      await live(5000);
      // At least one task must have begun, or the minute in the background would have proved
      // nothing, and as many must have ended.
      if (!tasks.begun || tasks.ended < tasks.begun)
        throw new Error(`Of ${tasks.begun} tasks behind another app, ${tasks.ended} have ended.`);
    },
  },
];
