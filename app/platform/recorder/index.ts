/*
 * Records through one expo-audio stream at a time. `stream` holds the latest, and a `start` that
 * no longer finds its own there after opening closes it.
 */
import {AudioModule} from 'expo-audio';
import type {Recorder} from './types';

type Stream = InstanceType<typeof AudioModule.AudioStream>;

let stream: Stream | undefined;

function close(own: Stream) {
  own.stop();
  own.release();
}

export const recorder: Recorder = {
  async start(sampleRate, chunk) {
    const before = stream;
    const own = new AudioModule.AudioStream({sampleRate, channels: 1, encoding: 'int16'});
    stream = own;
    // One that is still opening is not streaming yet; its own `start` closes it.
    if (before?.isStreaming) close(before);
    own.addListener('audioStreamBuffer', ({data}) => chunk(new Int16Array(data)));
    try {
      await own.start();
    } finally {
      // The microphone would stay open for somebody who left while it was opening.
      if (stream !== own) close(own);
    }
  },
  async stop() {
    const own = stream;
    stream = undefined;
    if (own?.isStreaming) close(own);
  },
};
