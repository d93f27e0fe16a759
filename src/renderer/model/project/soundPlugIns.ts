interface SampleSource {
  readonly sampleRate: number
  getAudioSamples(startIndex: number, count: number): Float32Array
}

/** What others do with a project's sound. Each sets its own place when it loads; until then the calls fail. */
export const soundPlugIns: {
  /** The quietest window of that many samples, as start and end among the given ones. */
  findMinRmsInRange?: (samples: Float32Array, windowSize: number) => Promise<[start: number, end: number]>
  /** Encodes mono MP3 as it is read. */
  getMp3ReadableStream?: (
    source: SampleSource,
    startIndex: number,
    endIndex: number,
    sampleRate: number,
  ) => ReadableStream<Uint8Array>
} = {}

export function getSoundPlugIn<Name extends keyof typeof soundPlugIns>(name: Name) {
  const plugIn = soundPlugIns[name]
  if (!plugIn) throw new Error(`${name} can't be used here yet.`)
  return plugIn as NonNullable<(typeof soundPlugIns)[Name]>
}
