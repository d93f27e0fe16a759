import { soundInput } from '../../node/decoding/soundInput'
import { type Ffmpeg, whenEnded } from '../../node/Ffmpeg'
import { findSoundTrack } from '../../node/probing/findSoundTrack'
import { SampleJoiner } from './SampleJoiner'
import { SPEECH_RATE } from './SpeechSound'
import { UnreadableSound } from './UnreadableSound'

/** Decodes a file as fast as its blocks are taken. Nothing is written to the disk. Only in WAV is skipping exact. */
export async function* readSpeech(
  ffmpeg: Ffmpeg,
  path: string,
  signal?: AbortSignal,
  skippedSeconds = 0,
): AsyncGenerator<Int16Array> {
  const seek = skippedSeconds > 0 ? ['-ss', `${skippedSeconds}`] : []
  const track = await findSoundTrack(ffmpeg, path)
  const input = [...seek, ...soundInput(path, track, [`aresample=${SPEECH_RATE}`])]
  const decoder = ffmpeg.start([...input, '-ac', '1', '-f', 's16le', 'pipe:1'], signal, 'pipe')
  decoder.stdin!.end()
  const failure = whenEnded(decoder).then(
    () => undefined,
    cause => new UnreadableSound(cause),
  )
  const joiner = new SampleJoiner()
  try {
    for await (const bytes of decoder.stdout!) yield joiner.take(bytes)
    const error = await failure
    signal?.throwIfAborted()
    if (error) throw error
  } finally {
    decoder.kill('SIGKILL')
    // On Windows the file can't be removed while it is open.
    await failure
  }
}
