import type {ReactNode} from 'react';
import type {StyleProp, ViewStyle} from 'react-native';

export interface Surface3d {
  /** On a phone it has nothing but its size, and takes listeners that it never calls. */
  canvas: HTMLCanvasElement;
  context: WebGL2RenderingContext;
  /** pixels to draw now; the view may have got another size */
  size(): {width: number; height: number};
  /** Shows what has been drawn since the last time. */
  present(): void;
}

export interface SurfaceProps {
  /** What a WebGL engine draws into. Called once; the returned function is called before the surface goes away. */
  onReady: (surface: Surface3d) => () => void;
  /** The phone has no WebGL. */
  onMissing: () => void;
  style?: StyleProp<ViewStyle>;
}

export interface Scene3d {
  Surface: (props: SurfaceProps) => ReactNode;
}
