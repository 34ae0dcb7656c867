import {getDocumentAsync} from 'expo-document-picker';
import {launchImageLibraryAsync} from 'expo-image-picker';
import {pathOf} from '../files/uris';
import type {Pickers} from './types';

export const pickers: Pickers = {
  async photo() {
    const {assets} = await launchImageLibraryAsync({mediaTypes: ['images']});
    return assets?.[0] && {path: pathOf(assets[0].uri), name: assets[0].fileName ?? ''};
  },
  async document(type = '*/*') {
    const {assets} = await getDocumentAsync({type, copyToCacheDirectory: true});
    return assets?.[0] && {path: pathOf(assets[0].uri), name: assets[0].name};
  },
};
