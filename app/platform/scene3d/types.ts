import type {ReactNode} from 'react';
import type {StyleProp, ViewStyle} from 'react-native';

export interface SurfaceProps {
  /** What a WebGL engine draws into. Called once; the returned function is called before the surface goes away. */
  onReady: (surface: HTMLCanvasElement) => () => void;
  style?: StyleProp<ViewStyle>;
}

export interface Scene3d {
  readonly available: boolean;
  Surface: (props: SurfaceProps) => ReactNode;
}
