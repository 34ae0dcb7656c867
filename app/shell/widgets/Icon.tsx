import Svg, {Path} from 'react-native-svg';
import {type ColorName, colors, size as sizes} from '../theme';
import {glyphs, type IconName} from './glyphs';

export interface IconProps {
  name: IconName;
  size?: number;
  color?: ColorName;
}

/** Silent for screen readers: whatever shows an icon says in words what it is for. */
export const Icon = ({name, size = sizes.icon, color = 'ink'}: IconProps) => (
  <Svg width={size} height={size} viewBox="0 0 24 24" aria-hidden>
    <Path d={glyphs[name]} fill={colors[color]} />
  </Svg>
);
