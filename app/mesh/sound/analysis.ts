import {normalize} from '../../utils/numbers';

const FULL_SCALE = 0x8000;
/** quieter sound counts as silence */
const RANGE_DB = 50;

/** 0..1 from silence to full scale, along the ear; `amplitude` 1 is a full tone. */
function toLoudness(amplitude: number): number {
  const db = 20 * Math.log10(amplitude);
  return normalize(1 + db / RANGE_DB);
}

/** Percent. */
export function powerLevel(samples: Int16Array): number {
  let sum = 0;
  for (const sample of samples) sum += sample * sample;
  return 100 * toLoudness(Math.sqrt((2 * sum) / Math.max(1, samples.length)) / FULL_SCALE);
}

/** How strong a pitch is at the beginning of the sound, by the algorithm of Goertzel. */
function amplitudeOf(frequency: number, samples: Int16Array, sampleRate: number, length: number): number {
  const step = (2 * Math.PI * frequency) / sampleRate;
  const factor = 2 * Math.cos(step);
  let last = 0;
  let beforeLast = 0;
  for (let i = 0; i < length; i++) {
    const next = samples[i] + factor * last - beforeLast;
    beforeLast = last;
    last = next;
  }
  const power = last * last + beforeLast * beforeLast - factor * last * beforeLast;
  return (2 * Math.sqrt(Math.max(0, power))) / length / FULL_SCALE;
}

const LOWEST_HZ = 60;
const HIGHEST_HZ = 8000;
const MIN_HEIGHT = 1;

/** One bar a pitch, low ones first, in equal steps for the ear. Heights are whole numbers from 1 to `height`. */
export function histogramOf(
  samples: Int16Array,
  {sampleRate, lines, height}: {sampleRate: number; lines: number; height: number},
): number[] {
  const ratio = (HIGHEST_HZ / LOWEST_HZ) ** (1 / Math.max(1, lines - 1));
  /** so many that a tone between two bars still moves both */
  const waves = 1 / (ratio - 1);
  return Array.from({length: lines}, (_, line) => {
    const frequency = LOWEST_HZ * ratio ** line;
    const length = Math.min(samples.length, Math.round((waves * sampleRate) / frequency));
    const loudness = length ? toLoudness(amplitudeOf(frequency, samples, sampleRate, length)) : 0;
    return Math.trunc(MIN_HEIGHT + loudness * (height - MIN_HEIGHT));
  });
}
