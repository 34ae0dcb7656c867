/** Microphone, one channel. Ask for the permission first. */
export interface Recorder {
  /**
   * Reports signed 16-bit samples about ten times a second until `stop`. Rejects when the microphone cannot be used.
   * `sampleRate` in Hz; phones that do not know it take one near it.
   */
  start(sampleRate: number, chunk: (samples: Int16Array) => void): Promise<void>;
  stop(): Promise<void>;
}
