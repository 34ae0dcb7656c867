import {t} from '../../configs/t';
import type {FirmwareListing} from '../../utils/firmwareListing';
import {LOG} from '../../utils/log';
import {sleepMs} from '../../utils/timing';
import type {LinkMessage} from '../deviceLink/messages';
import {type DeviceImage, ossBucketPrefixOf, readImages} from './images';
import type {UpdateContext} from './updateContext';

/** Whoever stands on a ladder rather asks again. */
const STORE_MS = 20_000;

/** What the device runs, and what the store has for it. */
export function createVersions({options, link, state, change, tell}: UpdateContext, reach: () => Promise<string>) {
  let isEnciphered = false;
  /** as the store has told last, by prefix: it need not answer each time */
  const listings = new Map<string, FirmwareListing>();

  function take({VerInfo, TransEncryption}: LinkMessage): void {
    isEnciphered = TransEncryption === true;
    const images = readImages(VerInfo).map((image): DeviceImage => {
      const known = state().images.find(({ImageType}) => ImageType === image.ImageType);
      const picked = known ? known.ver2Ota : options.wanted?.[image.ImageType];
      const listing = listings.get(ossBucketPrefixOf(image) ?? '');
      return {...image, ...listing, ver2Ota: picked === image.Version ? '' : picked};
    });
    change({images, status: undefined});
  }

  async function listingFor(prefix: string): Promise<Partial<DeviceImage>> {
    const late = sleepMs(STORE_MS).then(() => Promise.reject(new Error('no answer in time')));
    try {
      const listing = await link.whileOpen(Promise.race([options.store().list(prefix), late]));
      listings.set(prefix, listing);
      return {...listing, hasNoAnswer: false};
    } catch (failure) {
      if (link.isClosed) throw failure;
      LOG.extend('OTA').warn(`The images under ${prefix} could not be listed:`, failure);
      return {hasNoAnswer: !listings.has(prefix)};
    }
  }

  return {
    take,
    async read(): Promise<void> {
      const id = await reach();
      tell(t('GettingVersion'));
      take(await link.whileOpen(link.conversation.ask(id, 'Version', {})));
    },
    /** Asks the store what there is for the images of the device, which need not be near by. */
    async list(): Promise<void> {
      tell(t('GettingVersion'));
      const found = new Map<string, Partial<DeviceImage>>();
      const ask = async (image: DeviceImage) => {
        const prefix = ossBucketPrefixOf(image);
        if (prefix !== undefined) found.set(image.ImageType, await listingFor(prefix));
      };
      await Promise.all(state().images.map(ask));
      // The user may have picked a version meanwhile.
      change({images: state().images.map((image) => ({...image, ...found.get(image.ImageType)}))});
    },
    /** Its images have to be enciphered. */
    isEnciphered: () => isEnciphered,
  };
}
