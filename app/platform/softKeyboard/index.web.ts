import {door} from '../backing';

export const softKeyboard = door('softKeyboard', {
  follow(changed) {
    // Browsers make room for theirs themselves.
    changed(0);
    return () => undefined;
  },
});
