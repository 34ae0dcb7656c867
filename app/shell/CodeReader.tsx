// Reads QR codes wherever a page wants one.

import {useRef, useState} from 'react';
import {StyleSheet, useWindowDimensions} from 'react-native';
import {t} from '../configs/t';
import {reasonText} from '../mesh/driverFailure';
import {alerts} from '../platform/alerts';
import {codeCamera} from '../platform/codeCamera';
import {permissions} from '../platform/permissions';
import {pickers} from '../platform/pickers';
import {uptime} from '../platform/uptime';
import {LOG} from '../utils/log';
import {say} from '../utils/say';
import {colors, radius} from './theme';

/** A code is reported again and again; unseen for this long, it has left the view. */
const IN_VIEW_MS = 2000;

/** Says that there is no camera to use; `onClose` comes when the user has read it. */
export const tellOfNoCamera = (onClose?: () => void) =>
  alerts.alert(
    t('Remind'),
    t('CanNotGetCameraDataPleaseCheckPermission'),
    [{text: t('Cancel'), onPress: () => onClose?.()}],
    {cancelable: false},
  );

/** Gives true when the camera may be shown; else the user is told why it is not, and `onClose` comes. */
export async function askForCamera(onClose?: () => void): Promise<boolean> {
  const isGranted = await permissions.request('camera').catch(() => false);
  if (!isGranted) tellOfNoCamera(onClose);
  return isGranted;
}

/** The text of the code in a picture that the user picks; nothing when there is none, which the user is told. */
export async function codeInPhoto(): Promise<string | undefined> {
  const photo = await pickers.photo().catch((failure) => say(reasonText(failure), {isError: true}));
  if (!photo) return undefined;
  const text = await codeCamera.decodePicture(photo.path).catch((error) => {
    LOG.warn('The picture could not be read:', error);
    return undefined;
  });
  if (!text) say('QRCodeRecognizeFail');
  return text?.trim();
}

interface CodeReaderProps {
  /** Gives false when the code was of no use; nothing is read until the answer is there. */
  onCode(code: string): boolean | Promise<boolean>;
  /** no camera, though it may be used */
  onFailed?(): void;
}

const LARGEST = 300;
/** title bars and margins of whatever holds the picture */
const AROUND = 140;

/** Length of the sides of a square picture, so that a phone that lies shows it whole. */
export const usePictureSide = (largest = LARGEST) => Math.min(largest, useWindowDimensions().height - AROUND);

/** The picture of the camera, which looks for codes until one is taken. */
export const CodeReader = ({
  onCode,
  onFailed = () => say('CanNotGetCameraDataPleaseCheckPermission', {isError: true}),
}: CodeReaderProps) => {
  const maxWidth = usePictureSide();
  const [isResting, setResting] = useState(false);
  const last = useRef({code: '', at: 0, isTaken: false});

  const take = async (code: string) => {
    const {code: before, at, isTaken} = last.current;
    const isNew = code !== before || uptime() - at > IN_VIEW_MS;
    last.current = {code, at: uptime(), isTaken: isTaken || isNew};
    // The camera may still report what it saw before it was told to rest.
    if (isTaken || !isNew) return;
    setResting(true);
    if (await onCode(code)) return;
    // Most likely the camera still looks at it, and whoever has refused it is not to be asked at once again.
    last.current = {code, at: uptime(), isTaken: false};
    setResting(false);
  };
  return <codeCamera.View paused={isResting} onCode={take} onFailed={onFailed} style={[styles.picture, {maxWidth}]} />;
};

const styles = StyleSheet.create({
  picture: {
    width: '100%',
    aspectRatio: 1,
    alignSelf: 'center',
    borderRadius: radius.card,
    backgroundColor: colors.socket,
    overflow: 'hidden',
  },
});
