import {Keyboard} from 'react-native';
import type {SoftKeyboard} from './types';

export const softKeyboard: SoftKeyboard = {
  follow(changed) {
    // A keyboard that floats takes nothing from the lower edge, and the system's bar is subtracted from that.
    const tell = (height = 0) => changed(Math.max(0, height));
    const listeners = (['keyboardDidShow', 'keyboardDidHide'] as const).map((event) =>
      Keyboard.addListener(event, ({endCoordinates}) => tell(endCoordinates.height)),
    );
    tell(Keyboard.metrics()?.height);
    return () => {
      for (const listener of listeners) listener.remove();
    };
  },
};
