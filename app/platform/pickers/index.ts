import {getDocumentAsync} from 'expo-document-picker';
import {File} from 'expo-file-system';
import {launchImageLibraryAsync} from 'expo-image-picker';
import {files} from '../files';
import {pathOf, uriOf} from '../files/uris';
import type {PickedFile, Pickers} from './types';

interface Coded {
  code?: string;
}

/** The same list of files, opened by another package. */
async function pickOtherwise(type: string): Promise<PickedFile | undefined> {
  try {
    const picked = [await File.pickFileAsync(undefined, type)].flat()[0];
    const path = `${files.folders.cache}/picked`;
    await picked.copy(new File(uriOf(path)), {overwrite: true});
    return {path, name: picked.name};
  } catch (error) {
    if ((error as Coded).code === 'ERR_PICKER_CANCELLED') return undefined;
    throw error;
  }
}

export const pickers: Pickers = {
  async photo() {
    const {assets} = await launchImageLibraryAsync({mediaTypes: ['images']});
    return assets?.[0] && {path: pathOf(assets[0].uri), name: assets[0].fileName ?? ''};
  },
  async document(type = '*/*') {
    try {
      const {assets} = await getDocumentAsync({type, copyToCacheDirectory: true});
      return assets?.[0] && {path: pathOf(assets[0].uri), name: assets[0].name};
    } catch (error) {
      // Once the phone could not open the list, the package takes it for open until the app ends.
      if ((error as Coded).code === 'ERR_PICKING_IN_PROGRESS') return pickOtherwise(type);
      throw error;
    }
  },
};
