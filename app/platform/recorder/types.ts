export interface RecorderSettings {
  /** Hz */
  sampleRate: number;
  /** samples a chunk */
  bufferSize: number;
}

/** Microphone, one channel. Ask for the permission first. */
export interface Recorder {
  readonly available: boolean;
  /** Rejects when the microphone cannot be used. Chunks are signed 16-bit samples. */
  start(settings: RecorderSettings, chunk: (samples: Int16Array) => void): Promise<void>;
  stop(): Promise<void>;
}
