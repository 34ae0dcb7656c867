/*
 * Offers a WebGL surface through the GLView of expo-gl. Once the view has its context, `onReady`
 * gets it with an object that resembles a canvas, and the function it returns waits in `end` for
 * the unmount.
 */
import {type ExpoWebGLRenderingContext, GLView} from 'expo-gl';
import {createElement, useEffect, useRef} from 'react';
import type {Scene3d, SurfaceProps} from './types';

/** The types of phones know no WebGL. */
type Context = ExpoWebGLRenderingContext & Record<'drawingBufferWidth' | 'drawingBufferHeight', number>;

/** What engines ask of a canvas beside its context. */
const canvasOf = ({drawingBufferWidth: width, drawingBufferHeight: height}: Context) => {
  const nothing = () => undefined;
  const listeners = {addEventListener: nothing, removeEventListener: nothing};
  return {width, height, clientWidth: width, clientHeight: height, style: {}, ...listeners};
};

function Surface({onReady, style}: SurfaceProps) {
  const end = useRef<() => void>(undefined);
  const isGone = useRef(false);
  useEffect(() => {
    // React's strict mode runs effects twice in development; the flag would otherwise stay set
    // after the first cleanup.
    isGone.current = false;
    return () => {
      isGone.current = true;
      end.current?.();
    };
  }, []);
  return createElement(GLView, {
    style,
    onContextCreate(made) {
      // An engine started after the unmount would never be ended.
      if (isGone.current) return;
      const context = made as Context;
      end.current = onReady({
        canvas: canvasOf(context) as unknown as HTMLCanvasElement,
        context,
        // Read anew at each call, whereas `canvasOf` copies the numbers once.
        size: () => ({width: context.drawingBufferWidth, height: context.drawingBufferHeight}),
        present: () => context.endFrameEXP(),
      });
    },
  });
}

export const scene3d: Scene3d = {Surface};
