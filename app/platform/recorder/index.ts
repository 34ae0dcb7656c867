import {AudioModule} from 'expo-audio';
import type {Recorder} from './types';

let stream: InstanceType<typeof AudioModule.AudioStream> | undefined;

function end() {
  stream?.stop();
  stream?.release();
  stream = undefined;
}

export const recorder: Recorder = {
  async start(sampleRate, chunk) {
    end();
    stream = new AudioModule.AudioStream({sampleRate, channels: 1, encoding: 'int16'});
    stream.addListener('audioStreamBuffer', ({data}) => chunk(new Int16Array(data)));
    await stream.start();
  },
  stop: async () => end(),
};
