import {useEffect, useRef, useState} from 'react';
import {StyleSheet} from 'react-native';
import {codeCamera} from '../../../platform/codeCamera';
import {permissions} from '../../../platform/permissions';
import {colors, radius} from '../../../shell/theme';
import {say} from '../../../utils/say';

/** How long a text about a useless code can be read before the camera looks on. */
const REST_MS = 2000;

/** Gives true when the camera may be shown. */
export const askForCamera = (): Promise<boolean> => permissions.request('camera').catch(() => false);

export interface CodeReaderProps {
  /** Gives false when the code was of no use. */
  onCode(code: string): boolean;
}

/** The picture of the camera, which looks for codes until one is taken. */
export const CodeReader = ({onCode}: CodeReaderProps) => {
  const [isResting, setResting] = useState(false);
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  useEffect(() => () => clearTimeout(timer.current), []);

  const take = (code: string) => {
    setResting(true);
    if (!onCode(code)) timer.current = setTimeout(setResting, REST_MS, false);
  };
  return (
    <codeCamera.View
      paused={isResting}
      onCode={take}
      onFailed={() => say('CanNotGetCameraDataPleaseCheckPermission', {isError: true})}
      style={styles.picture}
    />
  );
};

const styles = StyleSheet.create({
  picture: {
    width: '100%',
    maxWidth: 300,
    aspectRatio: 1,
    alignSelf: 'center',
    borderRadius: radius.card,
    backgroundColor: colors.ink,
    overflow: 'hidden',
  },
});
