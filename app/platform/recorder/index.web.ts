/*
 * Turns the microphone into 16-bit samples: a worklet posts blocks of floats, `inPieces` gathers
 * them, and `chunk` gets the full pieces. Each start has its own controller in `ending`; aborting
 * it releases the tracks and the context.
 */
import {door} from '../backing';

// Runs beside the page and hands over blocks of 128 samples.
const collector = `registerProcessor('collector', class extends AudioWorkletProcessor {
  process([[samples]]) {
    if (samples) this.port.postMessage(samples);
    return true;
  }
});`;

/** Hands over samples in pieces of `length`, whatever the size of the blocks that come in. */
function inPieces(length: number, chunk: (samples: Int16Array) => void): (block: Float32Array) => void {
  let samples = new Int16Array(length);
  let filled = 0;
  return (block) => {
    for (const value of block) {
      // Limited first, as larger values would wrap around in 16 bits. 0.5 gives 16383.5, stored as
      // 16383.
      samples[filled++] = Math.max(-1, Math.min(1, value)) * 0x7fff;
      if (filled < length) continue;
      chunk(samples);
      // A new array, since the receiver may still hold the last one.
      samples = new Int16Array(length);
      filled = 0;
    }
  };
}

let ending = new AbortController();

async function listen(sampleRate: number, chunk: (samples: Int16Array) => void, ended: AbortSignal) {
  const stream = await navigator.mediaDevices.getUserMedia({audio: true});
  const context = new AudioContext({sampleRate});
  const release = () => {
    for (const track of stream.getTracks()) track.stop();
    context.close();
  };
  // It may have been stopped while the user was asked.
  if (ended.aborted) return release();
  ended.addEventListener('abort', release);

  const address = URL.createObjectURL(new Blob([collector], {type: 'text/javascript'}));
  await context.audioWorklet.addModule(address).finally(() => URL.revokeObjectURL(address));
  if (ended.aborted) return;
  const node = new AudioWorkletNode(context, 'collector');
  // A tenth of a second: 1600 samples at 16000 Hz.
  const take = inPieces(sampleRate / 10, chunk);
  node.port.onmessage = ({data}) => take(data);
  context.createMediaStreamSource(stream).connect(node);
}

export const recorder = door('recorder', {
  async start(sampleRate, chunk) {
    ending.abort();
    ending = new AbortController();
    // A later start may replace `ending` during the wait; a failure must end its own recording,
    // not that one.
    const mine = ending;
    await listen(sampleRate, chunk, mine.signal).catch((error) => {
      mine.abort();
      throw error;
    });
  },
  stop: async () => ending.abort(),
});
