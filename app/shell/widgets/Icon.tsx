import Svg, {Path} from 'react-native-svg';
import {type ColorName, colors, size as sizes} from '../theme';
import {glyphs, type IconName} from './glyphs';

interface IconProps {
  name: IconName;
  size?: number;
  color?: ColorName;
}

// Long names beside it wrap instead of making it smaller.
const style = {flexShrink: 0, forcedColorAdjust: 'auto'} as unknown as undefined;

/** Silent for screen readers: whatever shows an icon says in words what it is for. */
export const Icon = ({name, size = sizes.icon, color = 'ink'}: IconProps) => (
  // As text is: where a browser puts in the user's own colours, an icon changes with its ground.
  <Svg width={size} height={size} viewBox="0 0 24 24" color={colors[color]} style={style} aria-hidden>
    <Path d={glyphs[name]} fill="currentColor" />
  </Svg>
);
