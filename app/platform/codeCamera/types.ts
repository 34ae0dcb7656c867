import type {ReactNode} from 'react';
import type {StyleProp, ViewStyle} from 'react-native';

export interface CodeCameraProps {
  /** The text of each QR code seen, again and again while it is in view. */
  onCode: (text: string) => void;
  /** The picture stands still and nothing is reported. */
  paused?: boolean;
  /** no camera, or none that may be used */
  onFailed?: (error: Error) => void;
  style?: StyleProp<ViewStyle>;
}

export interface CodeCamera {
  /** Picture of the back camera that reads QR codes. Ask for the camera permission first. */
  View: (props: CodeCameraProps) => ReactNode;
  /** Text of the QR code in a picture file; nothing when there is none. Rejects when the file is no picture. */
  decodePicture(path: string): Promise<string | undefined>;
}

/** Stands for what a camera sees: reports codes until the returned function is called. */
export type CodeSource = (seen: (text: string) => void) => () => void;
