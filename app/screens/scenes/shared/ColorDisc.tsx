/*
 * A round button filled with the chosen colour, which also glows around it. The ink of its label
 * turns dark or white by how light that colour looks.
 */
import {StyleSheet} from 'react-native';
import {Press, Text} from '../../../shell/widgets';
import {colorOf, type Hsv} from '../../../shell/widgets/ColorPlane';
import {hsv2Rgb, type Rgb} from '../../../utils/colors';

const DISC = 92;
/** Ink can be read on what is lighter than this, 0 to 255. */
const LIGHT = 130;

/**
 * Green weighs most to the eye: full green gives about 150 and gets dark ink, full blue about 28
 * and gets white.
 */
const lightness = ([r, g, b]: Rgb) => 0.3 * r + 0.59 * g + 0.11 * b;

interface ColorDiscProps {
  color: Hsv;
  onPress(): void;
  disabled?: boolean;
}

/** Shines in the colour that it lets choose. */
export const ColorDisc = ({color, onPress, disabled}: ColorDiscProps) => {
  // The shadow appends 99, an alpha of 60 percent, so this has to be in the form #rrggbb.
  const backgroundColor = colorOf(color);
  return (
    <Press
      label="颜色"
      onPress={onPress}
      disabled={disabled}
      style={[styles.disc, {backgroundColor, boxShadow: `0 0 48px ${backgroundColor}99`}]}
    >
      <Text
        kind="heading"
        color={lightness(hsv2Rgb(color.h, color.s, color.v)) > LIGHT ? 'knobText' : 'white'}
        align="center"
      >
        颜色
      </Text>
    </Press>
  );
};

const styles = StyleSheet.create({
  disc: {width: DISC, height: DISC, borderRadius: DISC / 2, alignItems: 'center'},
});
