import {createElement, useEffect, useRef} from 'react';
import {View} from 'react-native';
import type {Scene3d, SurfaceProps} from './types';

/** More pixels than that cost much and show little. */
const FINEST = 2;

function Surface({onReady, onMissing, style}: SurfaceProps) {
  const element = useRef<HTMLCanvasElement>(null);
  const latest = useRef({onReady, onMissing});
  latest.current = {onReady, onMissing};
  useEffect(() => {
    const canvas = element.current;
    const context = canvas?.getContext('webgl2', {antialias: true});
    if (!canvas || !context) return latest.current.onMissing();
    const finest = Math.min(devicePixelRatio, FINEST);
    const end = latest.current.onReady({
      canvas,
      context,
      size: () => ({
        width: Math.max(1, Math.round(canvas.clientWidth * finest)),
        height: Math.max(1, Math.round(canvas.clientHeight * finest)),
      }),
      present: () => undefined,
    });
    return end;
  }, []);
  // Out of the layout, where its pixels would hold the view at the size that it had first.
  const fill = {position: 'absolute', width: '100%', height: '100%'} as const;
  return createElement(View, {style}, createElement('canvas', {ref: element, style: fill}));
}

export const scene3d: Scene3d = {Surface};
