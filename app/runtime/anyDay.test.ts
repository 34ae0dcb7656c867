// Days at random: devices join by list and by code, leave, lose their power; the phone is carried about, put away and loses its
// link, another network opens, the app ends in the middle. Whatever comes, no device may be a member that nobody knows.

import {expect, test} from 'vitest';
import {nextRandom} from '../../simulator/building/random';
import {createPhoneStack} from '../../simulator/radio/phoneStack';
import {createMesh} from '../cloud/networks/createMesh';
import {switchMesh} from '../cloud/networks/openMesh';
import {VorentaController} from '../cloud/vorenta';
import {networkKey} from '../common/networkKey';
import {isLeaving, isNetworkHeld, takeRadio} from '../mesh/holdRadio';
import {createClaimNotes} from '../mesh/stack/claimNotes';
import {provide} from '../platform/backing';
import {openList} from '../screens/nodes/testList';
import {validMeshes} from '../store/device/meshes';
import {withRemovals} from '../store/device/removals';
import {endProcess, startClaiming} from './claims/testClaims';
import {openSite} from './claims/testSite';
import {createResetAndClaim} from './resets/resetAndClaim';
import {pass} from './testPhone';

/**
 * Both can be set from the environment, to run one failing day alone: FIRST_DAY=17 with DAYS=1
 * runs seed 17. Unset, zero or unreadable values fall back to 40 and 1.
 */
const DAYS = Number(process.env.DAYS) || 40;
const FIRST = Number(process.env.FIRST_DAY) || 1;
const DEEDS = 40;
/**
 * The longest pause after a deed. It is 4 seconds on average, so a deed often meets the work of
 * the one before.
 */
const PAUSE_MS = 8000;
const AWAY_MS = 60_000;
const FLICKER_MS = 800;
const REST_MS = 120_000;
const MOST_NETWORKS = 3;

const faults = [
  {kind: 'lost', of: 'pdu', chance: 0.15},
  {kind: 'late', of: 'pdu', chance: 0.2, ms: 800},
  {kind: 'dropped', of: 'pdu', chance: 0.01},
  {kind: 'dropped', of: 'claim', chance: 0.1},
  {kind: 'refused', of: 'connect', chance: 0.3},
] as const;

type Site = Awaited<ReturnType<typeof openSite>>;

/** What the phone keeps of its stack when the app ends. */
const storeOf = (stack: unknown) => (stack as ReturnType<typeof createPhoneStack>).notes;

/** The same phone, after its app has ended. */
async function startAgain(site: Site): Promise<Site> {
  // State and notes are taken before the process ends, so that the next one finds building and
  // phone as they were in that moment.
  const state = site.building.snapshot();
  const notes = storeOf(site.stack);
  endProcess(site);
  const again = await startClaiming({
    storage: site.storage,
    cloud: site.cloud,
    state,
    stackIn(building) {
      const stack = createPhoneStack(building, notes);
      provide({bleCentral: stack.central});
      return stack as never;
    },
  });
  return {...again, macs: site.macs};
}

/**
 * Lives one day on a site: act does one random deed, rest brings everything in order and returns
 * the site. The deeds share site, isAway and page. An end of the app replaces site, so the helpers
 * read it anew with each call instead of keeping a store or a mesh.
 */
function liveIn(first: Site, dice: {seed: number}) {
  let site = first;
  let isAway = false;
  /** The page that claims has the radio until it is left. */
  let page: {leave(): void; list?: ReturnType<typeof openList>} | undefined;

  // The choices made here all draw from the one dice, so one more or one less call shifts whatever
  // follows in the day of that seed.
  const random = () => nextRandom(dice);
  // For an empty list this gives undefined, whatever the type says, so remove and claimByCode
  // check what they get.
  const pick = <T>(all: readonly T[]): T => all[Math.floor(random() * all.length)];
  const context = () => ({getState: site.store.getState, actions: site.actions}) as Parameters<typeof switchMesh>[0];
  const networks = () => validMeshes(site.device().ndata, site.device());
  // A page without a list claims by code and counts as claiming for as long as it stands. One with
  // a list counts only while configing is set.
  const isClaiming = () => !!page && (!page.list || !!page.list.list.configing);
  // Does nothing during a claim, so the page then stays and keeps the radio.
  function leavePage(): void {
    if (isClaiming()) return;
    page?.leave();
    page = undefined;
  }

  /** What the user does with the app in hand. */
  const byHand = {
    remove() {
      const node = pick(site.mesh().b_virtual_screens);
      if (node) site.actions.saveRemovals(withRemovals(site.device(), [node]));
    },
    lookForNew() {
      if (page) return;
      const radio = takeRadio({actions: site.actions, driver: site.device().meshModule, newcomer: ''});
      page = {leave: radio.giveBack, list: openList(site)};
      void page.list?.list.refreshMeshNodes();
    },
    claimSome() {
      // Ticks about half of what the list has found. With nothing chosen, or a claim already
      // running, the deed comes to nothing.
      const found = page?.list?.list.getNodes().filter(() => random() < 0.5) ?? [];
      if (!found.length || isClaiming()) return;
      page?.list?.tick(...found.map(({m}) => m));
      void page?.list?.list.config();
    },
    cancel() {
      if (page?.list?.list.configing) page.list.list.stopClaim();
    },
    leavePage,
    claimByCode() {
      // Holds the devices of site.mesh() alone, so one that belongs to another network can be
      // picked as well.
      const known = new Set(site.mesh().b_virtual_screens.map(({m}) => m));
      const mac = pick(site.building.state.devices.filter((device) => !known.has(device.mac)))?.mac;
      if (page || !mac) return;
      const claim = createResetAndClaim({...site.context, mac, btMac: mac, serverAddress: () => ''});
      // Marks this very claim. When run settles, the app may have been started again and another
      // page opened, which must not be cleared.
      const own = {leave: claim.close};
      page = own;
      void claim.run().then(() => {
        claim.close();
        if (page === own) page = undefined;
      });
    },
    press: () =>
      VorentaController.changeGroupPower({
        ...site.home(),
        group: {...pick(site.mesh().b_screen_groups), onOff: random() < 0.5 ? 1 : 0},
      }),
    makeNetwork: () => networks().length < MOST_NETWORKS && createMesh(context(), `N${random()}`),
    openNetwork: () => switchMesh(context(), networkKey(pick(networks()))),
  };

  const byChance = {
    power() {
      const {mac, isPowered} = pick(site.building.state.devices);
      site.building.change(mac, {isPowered: !isPowered});
    },
    async flicker() {
      const {mac, isPowered} = pick(site.building.state.devices);
      site.building.change(mac, {isPowered: false});
      await pass(FLICKER_MS);
      // This is the value from before the flicker, so a device that had no power stays without.
      site.building.change(mac, {isPowered});
    },
    badRadio: () => site.building.order(pick(faults)),
    goodRadio: () => site.building.endFaults(),
    // 0 stands twice in the list, so half of the draws lead there.
    carry: () => site.building.setPhone({place: pick([0, 0, 1, 5])}),
    bluetooth: () => site.building.setPhone({bluetooth: !site.building.state.phone.bluetooth}),
    async putAside() {
      if (isAway) return;
      isAway = true;
      site.go('background');
      await pass(random() * AWAY_MS);
      site.go('active');
      isAway = false;
    },
    async end() {
      if (random() < 0.5) return;
      site = await startAgain(site);
      // The page went with the old process, so it is forgotten without a call of leave.
      page = undefined;
    },
  };
  const deeds = {...byHand, ...byChance};

  return {
    async act(): Promise<string> {
      const name = pick(Object.keys(deeds) as (keyof typeof deeds)[]);
      const work = deeds[name]();
      // Deeds by hand are left running, so that the next ones fall into their middle. Those by
      // chance are awaited: a flicker is over, and the app is in front or started again, before
      // the day goes on.
      if (name in byChance) await work;
      await pass(random() * PAUSE_MS);
      return name;
    },
    /** All have power, the radio is good, and each network has been open for a while. */
    async rest(): Promise<Site> {
      site.building.endFaults();
      site.building.setPhone({place: 0, bluetooth: true});
      for (const {mac} of site.building.state.devices) site.building.change(mac, {isPowered: true});
      // Gives a running claim up to five waits of two minutes. It has to come before leavePage,
      // which does nothing during a claim.
      for (let waited = 0; isClaiming() && waited < 5; waited++) await pass(REST_MS);
      leavePage();
      await pass(REST_MS);
      for (const network of networks()) {
        await switchMesh(context(), networkKey(network));
        await pass(REST_MS);
      }
      return site;
    },
  };
}

test.each(Array.from({length: DAYS}, (_, index) => FIRST + index))(
  'day %i leaves no device behind, and nothing held',
  async (seed) => {
    const first = await openSite(5);
    first.building.setPhone({connectMs: [300, 1500]});
    const day = liveIn(first, {seed});
    const deeds: string[] = [];
    for (let count = 0; count < DEEDS; count++) deeds.push(await day.act());
    // Taken from what rest returns and not from first, since an end of the app during the day
    // makes another site.
    const {building, device, actions, stack} = await day.rest();

    // Each entry joins mac, address and network password. A device that the phone lists under
    // another address or in another network therefore counts as a stranger, while one put aside is
    // still known.
    const known = new Set(
      device().ndata.flatMap(({c_client_config: {user_mesh_pwd}, b_virtual_screens, aside = []}) =>
        [...b_virtual_screens, ...aside].map(({m, a}) => `${m} ${a} in ${user_mesh_pwd}`),
      ),
    );
    // One that the phone has noted can be claimed again.
    const notes = (await createClaimNotes(storeOf(stack)).all()).map(({mac, address}) => `${mac} ${address}`);
    // Devices without a membership drop out through the empty array, and so do those noted under
    // the same mac and address.
    const members = building.state.devices.flatMap(({mac, membership: at}) =>
      at && !notes.includes(`${mac} ${at.address}`) ? [`${mac} ${at.address} in ${at.netKey}`] : [],
    );
    const isHeld = isLeaving(actions) || isNetworkHeld(actions) || device().meshConfiging;
    // The deeds serve as the message, so a failing day tells its course in order.
    expect({strangers: members.filter((each) => !known.has(each)), isHeld}, deeds.join(', ')).toEqual({
      strangers: [],
      isHeld: false,
    });
  },
  60_000,
);
