import {useEffect, useState} from 'react';
import {StyleSheet, View} from 'react-native';

/** Within this time a second tap belongs to the first, as phones see it. */
const DOUBLE_TAP_MS = 300;

/** Lies over what a tap has just opened, and takes the second half of a double tap. */
export const Shield = () => {
  const [isUp, setUp] = useState(true);
  useEffect(() => {
    const timer = setTimeout(setUp, DOUBLE_TAP_MS, false);
    return () => clearTimeout(timer);
  }, []);
  // Phones leave out views that show nothing.
  return isUp && <View collapsable={false} style={StyleSheet.absoluteFill} />;
};
