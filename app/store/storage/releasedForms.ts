// For tests: two networks, a login and settings as each form of the store that was released has them, shortened to what
// tells them apart. A new form gets its state here before it is released.

const lamp = (a: number) => ({n: `Lamp ${a}`, m: `A4:C1:38:00:00:0${a}`, a, s: 1, k: String(a).repeat(32), t: 1});
const config = (name: string, letter: string) => ({
  name,
  user_mesh_name: 'APPLICATIONKEY16',
  user_mesh_pwd: letter.repeat(16),
});
const quay = {
  name: 'Quay',
  group_address: 49153,
  transitionTime: 250,
  chnCfg: {chn: [100, 50], chnMaxLimit: [100, 50], chnSumLimit: 150},
  b_program_lists: [
    {
      name: 'Scene0',
      b_program_parts: [
        {a: 1, m: 0},
        {a: 2, m: 0},
      ],
    },
  ],
};

const local = {id: 0, c_client_config: config('mesh0', 'L'), b_screen_groups: [], b_virtual_screens: [], gateways: []};
const harbour = {
  id: 1,
  sn: '48'.repeat(16),
  createType: 'offlineCreated',
  appServerAddr: '',
  appLoginName: '',
  meshAddressOfApp: 3,
  meshSnoOfApp: 2000,
  ivIndex: 0,
  c_client_config: config('Harbour', 'H'),
  b_screen_groups: [quay],
  b_virtual_screens: [lamp(1), lamp(2)],
  gateways: [],
};
const annex = {
  ...harbour,
  id: 2,
  sn: '41'.repeat(16),
  meshAddressOfApp: 5,
  meshSnoOfApp: 4000,
  c_client_config: config('Annex', 'A'),
  b_screen_groups: [],
  b_virtual_screens: [lamp(4)],
};

const login = {
  user: {secret: {localControl: true}},
  localPersistence: {serverAddr: 'https://own.example', locale: 'fr-FR', userPhone: ''},
};
/**
 * `current` counts places in this order, so 1 is the annex, as in the single list of the first
 * form.
 */
const inOrder = {current: 1, meshOrder: ['device', 'deviceNdata2', 'deviceNdata1']};
/**
 * Each note belongs to the mesh at the same place in `meshOrder`. Its number is the used one
 * rounded up to a step of 65536, so 2000 and 4000 both give 65536, and the mesh in "device", which
 * has none, gives 0. From here `join` knows the name of a network whose entry is unreadable.
 */
const noted = {
  ...inOrder,
  formerSnos: {},
  lostNetworks: [],
  meshNotes: ['0\nundefined/undefined\nmesh0', '65536\n/undefined\nAnnex', '65536\n/undefined\nHarbour'],
};
/**
 * Harbour comes before annex here, against `meshOrder`, so the two orders can be told apart. A
 * form replaces an entry by naming it after the spread.
 */
const entries = {...login, deviceNdata1: harbour, deviceNdata2: annex};

export interface StoredForm {
  isPlain?: boolean;
  entries: Record<string, object>;
}

/**
 * The networks are the same in all forms: 4000 is used in annex, 2000 in harbour. In the last two
 * the entry of annex knows of 3000 only, and 4000 comes from the note under its mark '0.25'; '0.5'
 * has no note. 19384 is 3000 + 0x4000: `fromEntry` goes by `usedSno` only while this sum fits.
 */
export const releasedForms: Record<string, StoredForm> = {
  'plain texts, all networks in one entry': {
    isPlain: true,
    entries: {...login, device: {ndata: [local, annex, harbour], current: 1}},
  },
  'plain texts, an entry for each network': {
    isPlain: true,
    entries: {...entries, device: {ndata: [local], current: 1}},
  },
  'sealed, in an order': {entries: {...entries, device: {ndata: [local], ...inOrder}}},
  'with notes for networks that get lost': {entries: {...entries, device: {ndata: [local], ...noted}}},
  'with later sequence numbers in an entry of their own': {
    entries: {
      ...entries,
      deviceNdata2: {...annex, meshSnoOfApp: 3000, written: '0.25'},
      deviceNdata1: {...harbour, written: '0.5'},
      sequenceNumbers: {'0.25': {meshSnoOfApp: 4000, ivIndex: 0}},
      device: {ndata: [local], ...noted},
    },
  },
  'with numbers ahead of those used in the entry of each network': {
    entries: {
      ...entries,
      deviceNdata2: {...annex, meshSnoOfApp: 19_384, usedSno: 3000, written: '0.25'},
      deviceNdata1: {...harbour, meshSnoOfApp: 18_384, usedSno: 2000, written: '0.5'},
      sequenceNumbers: {'0.25': {meshSnoOfApp: 4000, ivIndex: 0}},
      device: {ndata: [local], ...noted},
    },
  },
};
