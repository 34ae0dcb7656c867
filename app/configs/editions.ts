// One code base builds several editions; the build setting EXPO_PUBLIC_EDITION names the one to build. Builds with the
// simulated building hold them all, and the page address chooses: `?edition=orvik`. The build configuration reads this
// file too, so it imports nothing.

/** Pictures that differ by edition, as file names; the shell finds the picture for a name. */
export type EditionPicture =
  'orvik-bg.png' | 'home-bg.png' | 'home-bg_v2.png' | 'icon-return.png' | 'icon-return_black.png';

/** What apps for light strings do each in a way of its own. */
interface StringRules {
  /** strings that earlier versions have stored get the attributes that they lack */
  completesStored: boolean;
  /** effects start with a theme where they have one, instead of with colours of their own */
  startsWithThemes: boolean;
  /** a step leads through the items of an effect before it leads to the next effect */
  stepsItems: boolean;
  /** white is sent at less than full brightness */
  dimsWhite: boolean;
  /** small pictures that each list starts with */
  pictures: readonly string[];
  /** as in the table of effects */
  paceOfSubtitle: 'A' | 'G';
  /** a scan also lists strings whose firmware is for this app */
  alsoLists?: string;
  /** a message to all strings names their category */
  namesCategoryToAll: boolean;
  /** whether a string shines stands in what it tells of its effect, in its colour temperature, or in its status */
  shinesBy: 'effect' | 'colorTemp' | 'status';
  /** messages go out by advertisement too */
  takesAdvertisements: boolean;
  /** lowest level, where it is not that of the driver */
  lowestLevel?: number;
  /** a string that plays an effect is asked how far it is before others join in */
  syncsEffects: boolean;
  /** takes longer over the last frame of music */
  isSlowToStop: boolean;
}

export interface Edition {
  /** shown to the user, and compared where texts, effect lists or scan filters differ */
  displayName: string;
  project: 'Dravel' | 'Halvane' | 'TemberVorenta' | 'tTemberVorenta' | 'Orvik';
  /** key into the device catalogue */
  productId: string;
  navTextColor: 'white' | 'black';
  /** nodes are named by their MAC instead of by type and number */
  macAddressAsName: boolean;
  /** a released node stays in the mesh record, marked invalid */
  recoverableNodes: boolean;
  /** all ticked nodes are claimed in one call of the driver, where it offers that */
  canClaimAllAtOnce: boolean;
  /** new addresses are the lowest free ones, and sequence numbers are kept per address and on the server */
  canRestoreSno: boolean;
  /** without a login a group is edited, by name, in every mesh of the current server and login */
  modifyGroupCrossMeshsInLocalControl: boolean;
  /** group commands go to the address of each member */
  swGroup: boolean;
  /** the group screen edits the hardware group address instead of the members */
  hwGroupAddrEditOnly: boolean;
  /** the peer-to-peer backend takes the place of the account server */
  ipfsBackend: boolean;
  /** the mesh configuration is made and kept on the phone first */
  configDevLocal1st: boolean;
  /** reports may be pushed by the server */
  isWebsocketClientEnabled: boolean;
  backgroundImage: EditionPicture;
  navBackImage: EditionPicture;
  strings: StringRules;
}

const usual: StringRules = {
  completesStored: false,
  startsWithThemes: true,
  stepsItems: true,
  dimsWhite: false,
  pictures: ['spot'],
  paceOfSubtitle: 'G',
  namesCategoryToAll: false,
  shinesBy: 'status',
  takesAdvertisements: true,
  syncsEffects: true,
  isSlowToStop: false,
};
const ofOrvik: StringRules = {...usual, completesStored: true, startsWithThemes: false, shinesBy: 'effect'};
const wiskelS: StringRules = {...ofOrvik, shinesBy: 'colorTemp'};
const bexaro: StringRules = {
  ...wiskelS,
  startsWithThemes: true,
  dimsWhite: true,
  takesAdvertisements: false,
  syncsEffects: false,
};
const yorsel: StringRules = {...bexaro, namesCategoryToAll: true, takesAdvertisements: true, lowestLevel: 30};
const fendra: StringRules = {
  ...wiskelS,
  namesCategoryToAll: true,
  takesAdvertisements: false,
  lowestLevel: 30,
  syncsEffects: false,
};

/**
 * Apps for light strings that no build is, by their names. Whoever makes one of them again gives it a row below, with
 * these rules; its effects and texts are still there under the same name.
 */
export const otherStringApps = {
  WiskelS: wiskelS,
  Wiskel: {
    ...fendra,
    namesCategoryToAll: false,
    stepsItems: false,
    paceOfSubtitle: 'A',
    alsoLists: 'Zodivar',
  },
  BEXARO: bexaro,
  Zodivar: {...bexaro, stepsItems: false, paceOfSubtitle: 'A', shinesBy: 'status', lowestLevel: 30},
  Yorsel: {...yorsel, pictures: ['spot', 'test1']},
  Quenby: yorsel,
  'Fendra Dancing Lights': fendra,
  'fFendra Dancing Lights': fendra,
  Ixmere: {...usual, isSlowToStop: true},
} satisfies Record<string, StringRules>;

const orvik: Edition = {
  displayName: 'Orvik',
  project: 'Orvik',
  // Not kq4m0001, of which the first networks were: it speaks a mesh older than the standard, and has no driver.
  productId: 'kq4m0030',
  navTextColor: 'white',
  macAddressAsName: false,
  recoverableNodes: true,
  canClaimAllAtOnce: false,
  canRestoreSno: true,
  modifyGroupCrossMeshsInLocalControl: false,
  swGroup: true,
  hwGroupAddrEditOnly: false,
  ipfsBackend: false,
  configDevLocal1st: false,
  isWebsocketClientEnabled: false,
  backgroundImage: 'orvik-bg.png',
  navBackImage: 'icon-return.png',
  strings: ofOrvik,
};

const dravel: Edition = {
  ...orvik,
  displayName: 'Dravel',
  project: 'Dravel',
  productId: 'kq4m0000',
  recoverableNodes: false,
  canClaimAllAtOnce: true,
  canRestoreSno: false,
  swGroup: false,
  ipfsBackend: true,
  strings: usual,
};

const vorenta: Edition = {
  displayName: 'Vorenta',
  project: 'TemberVorenta',
  productId: 'kq4m0070',
  navTextColor: 'black',
  macAddressAsName: true,
  recoverableNodes: false,
  canClaimAllAtOnce: false,
  canRestoreSno: false,
  modifyGroupCrossMeshsInLocalControl: true,
  swGroup: false,
  hwGroupAddrEditOnly: false,
  ipfsBackend: false,
  configDevLocal1st: true,
  isWebsocketClientEnabled: true,
  backgroundImage: 'home-bg_v2.png',
  navBackImage: 'icon-return_black.png',
  strings: usual,
};

const editions: ReadonlyMap<string, Edition> = new Map([
  ['dravel', dravel],
  [
    'halvane',
    {...dravel, displayName: 'Halvane', project: 'Halvane', productId: 'kq4m0002', hwGroupAddrEditOnly: true},
  ],
  ['vorenta', vorenta],
  [
    'tvorenta',
    {
      ...vorenta,
      displayName: 'tVorenta',
      project: 'tTemberVorenta',
      modifyGroupCrossMeshsInLocalControl: false,
      backgroundImage: 'home-bg.png',
    },
  ],
]);

/** An unknown package id is an Orvik build. */
export const editionOf = (packageId: string): Edition => editions.get(packageId) ?? orvik;

const chosenInAddress = () =>
  process.env.EXPO_PUBLIC_SIMULATOR && new URLSearchParams(globalThis.location?.search).get('edition');

export const packageId = chosenInAddress() || process.env.EXPO_PUBLIC_EDITION || 'vorenta';
export const edition = editionOf(packageId);
