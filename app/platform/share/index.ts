/*
 * Hands the text to the system's share sheet and answers "shared" once it settles.
 */
import {Share as Sheet} from 'react-native';
import type {Share} from './types';

export const share: Share = {
  async text(message, title) {
    await Sheet.share({message, title}, {dialogTitle: title});
    return 'shared';
  },
};
