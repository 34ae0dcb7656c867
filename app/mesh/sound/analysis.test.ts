/*
 * Checks loudness and pitch on computed sine tones of a tenth of a second, including silence and
 * an empty recording.
 */
import {expect, test} from 'vitest';
import {histogramOf, powerLevel} from './analysis';

const sampleRate = 32_000;
const tone = (frequency: number, amplitude: number) =>
  Int16Array.from({length: 3200}, (_, i) => 0x7fff * amplitude * Math.sin((2 * Math.PI * frequency * i) / sampleRate));
const bars = (samples: Int16Array) => histogramOf(samples, {sampleRate, lines: 20, height: 20});

test('loudness goes from silence to full scale', () => {
  // A tenth of full scale is -20 dB, and 1 - 20 / 50 gives 60 percent; a thousandth is -60 dB,
  // below the range, and counts as silence.
  const levels = [0, 0.001, 0.1, 1].map((amplitude) => Math.round(powerLevel(tone(440, amplitude))));
  expect(levels).toEqual([0, 0, 60, 100]);
  expect(powerLevel(new Int16Array())).toBe(0);
});

test('each tone raises the bar of its pitch most', () => {
  const highest = [60, 250, 1000, 4000, 8000].map((frequency) => {
    const heights = bars(tone(frequency, 1));
    expect(Math.max(...heights)).toBeGreaterThan(17);
    return heights.indexOf(Math.max(...heights));
  });
  // Neighbouring bars differ by a factor of about 1.294, so 1000 Hz lies some 10.9 steps above 60
  // Hz and lands on bar 11.
  expect(highest).toEqual([0, 5, 11, 16, 19]);
  expect(bars(tone(440, 0))).toEqual(Array(20).fill(1));
  expect(bars(new Int16Array())).toEqual(Array(20).fill(1));
});
