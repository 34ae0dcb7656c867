import {CameraView} from 'expo-camera';
import {createElement, useEffect, useRef} from 'react';
import {phoneSystem} from '../phoneSystem';
import type {CodeCamera, CodeCameraProps} from './types';

/** Codes in the photos of today's cameras are still sharp. */
const MOST_PIXELS = 4_000_000;
const SEARCH_MS = 2000;

function View({onCode, paused, onFailed, style}: CodeCameraProps) {
  const camera = useRef<CameraView>(null);
  useEffect(() => {
    // Refused while the camera is starting, and then there is nothing to hold.
    const held = paused ? camera.current?.pausePreview() : camera.current?.resumePreview();
    held?.catch(() => undefined);
  }, [paused]);
  return createElement(CameraView, {
    ref: camera,
    style,
    facing: 'back',
    barcodeScannerSettings: {barcodeTypes: ['qr']},
    onBarcodeScanned: paused ? undefined : ({data}) => onCode(data),
    onMountError: ({message}) => onFailed?.(new Error(message)),
  });
}

export const codeCamera: CodeCamera = {
  View,
  // The camera's package does this only on phones with the store of the system's maker.
  async decodePicture(path) {
    if (!phoneSystem) throw new Error('This build reads no pictures.');
    const {width, height, brightness} = await phoneSystem.readPicture(path, MOST_PIXELS);
    const {decodeQR} = await import('qr/decode.js');
    try {
      return decodeQR({width, height, data: brightness}, {format: 'I420', effort: Infinity, timeLimit: SEARCH_MS});
    } catch {
      return undefined;
    }
  },
};
