/*
 * Shares through the browser's own sheet, or by the clipboard where navigator.share is missing.
 */
import {door} from '../backing';
import {clipboard} from '../clipboard';

export const share = door('share', {
  async text(message, title) {
    if (!navigator.share) {
      await clipboard.setText(message);
      return 'copied';
    }
    // A closed sheet therefore still ends in "shared"; other errors reach the caller.
    await navigator.share({text: message, title}).catch((error) => {
      // the user closed the sheet
      if (error.name !== 'AbortError') throw error;
    });
    return 'shared';
  },
});
