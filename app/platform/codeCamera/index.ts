import {CameraView, scanFromURLAsync} from 'expo-camera';
import {createElement, useEffect, useRef} from 'react';
import {uriOf} from '../files/uris';
import type {CodeCamera, CodeCameraProps} from './types';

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
  decodePicture: async (path) => (await scanFromURLAsync(uriOf(path), ['qr']))[0]?.data,
};
