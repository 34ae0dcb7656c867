/*
 * Reads QR codes in a browser, from the live camera or from a picture file, both with the detector
 * that `reader` loads. `View` calls `watch` once when it is mounted, and that looks at the video
 * again and again until it is ended. A source given by `standIn` takes the place of the camera.
 * The latest props reach the running loop through a ref, so a new render does not start the camera
 * again.
 */
import {createElement, useEffect, useRef} from 'react';
import {View as Box} from 'react-native';
import {door, standIn} from '../backing';
import {files} from '../files';
import type {CodeCameraProps} from './types';

const LOOK_EVERY_MS = 200;

/** Loaded at the first use: few sessions scan anything. */
async function reader() {
  const {BarcodeDetector} = await import('../qrPackage');
  const detector = new BarcodeDetector({formats: ['qr_code']});
  return async (picture: ImageBitmapSource) => (await detector.detect(picture))[0]?.rawValue;
}

/** Shows the camera in `video` and reports codes until the returned function is called. */
function watch(video: HTMLVideoElement, seen: (text: string) => void, failed: (error: Error) => void): () => void {
  let stream: MediaStream | undefined;
  let ended = false;
  const end = () => {
    ended = true;
    for (const track of stream?.getTracks() ?? []) track.stop();
  };
  (async () => {
    const read = await reader();
    stream = await navigator.mediaDevices.getUserMedia({video: {facingMode: 'environment'}});
    // The view may have gone while the user was being asked for the camera. The first `end` found
    // no stream then, so the tracks are stopped here, or the camera would stay on.
    if (ended) return end();
    video.srcObject = stream;
    await video.play();
    while (!ended) {
      const text = video.paused ? undefined : await read(video);
      // Asked again, as the view may have ended while the picture was being read.
      if (text && !ended) seen(text);
      // The pause follows each look, so slow readings do not pile up.
      await new Promise((resolve) => setTimeout(resolve, LOOK_EVERY_MS));
    }
  })().catch((error) => {
    // Ending the view can make a pending step fail, which is no failure of the camera.
    if (!ended) failed(error);
  });
  return end;
}

function View({onCode, paused, onFailed, style}: CodeCameraProps) {
  const video = useRef<HTMLVideoElement>(null);
  const latest = useRef({onCode, onFailed, paused});
  latest.current = {onCode, onFailed, paused};

  useEffect(() => {
    const seen = (text: string) => {
      // Also holds back a code whose reading had begun before the pause.
      if (!latest.current.paused) latest.current.onCode(text);
    };
    const source = standIn('codeSource');
    if (source) return source(seen);
    if (video.current) return watch(video.current, seen, (error) => latest.current.onFailed?.(error));
  }, []);

  useEffect(() => {
    // Without a stream there is nothing to pause or play yet, as on the first run.
    if (!video.current?.srcObject) return;
    if (paused) video.current.pause();
    else video.current.play().catch(() => undefined);
  }, [paused]);

  const fill = {width: '100%', height: '100%', objectFit: 'cover'} as const;
  return createElement(Box, {style}, createElement('video', {ref: video, muted: true, playsInline: true, style: fill}));
}

export const codeCamera = door('codeCamera', {
  View,
  async decodePicture(path) {
    // Rejects when the bytes are no picture; a picture without a code gives undefined.
    const picture = await createImageBitmap(new Blob([new Uint8Array(await files.readBytes(path))]));
    return (await reader())(picture);
  },
});
