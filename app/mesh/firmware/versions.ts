import {t} from '../../configs/t';
import type {LinkMessage} from '../deviceLink/messages';
import {type DeviceImage, ossBucketPrefixOf, readImages} from './images';
import type {UpdateContext} from './updateContext';

/** What the device runs, and what the store has for it. */
export function createVersions({options, link, state, change, tell}: UpdateContext, reach: () => Promise<string>) {
  let isEnciphered = false;

  async function take({VerInfo, TransEncryption}: LinkMessage): Promise<void> {
    isEnciphered = TransEncryption === true;
    const images = await Promise.all(
      readImages(VerInfo).map(async (image): Promise<DeviceImage> => {
        const prefix = ossBucketPrefixOf(image);
        const picked = state().images.find(({ImageType}) => ImageType === image.ImageType)?.ver2Ota;
        const listing = prefix === undefined ? undefined : await options.store().list(prefix);
        return {...image, ...listing, ver2Ota: picked === image.Version ? '' : picked};
      }),
    );
    change({images, status: undefined});
  }

  return {
    take,
    async read(): Promise<void> {
      const id = await reach();
      tell(t('GettingVersion'));
      await take(await link.whileOpen(link.conversation.ask(id, 'Version', {})));
    },
    /** Its images have to be enciphered. */
    isEnciphered: () => isEnciphered,
  };
}
