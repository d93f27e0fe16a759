import { Ffmpeg } from '../engine/node/Ffmpeg'

/** Fails when the program that decodes and encodes for the media engine can't be started. */
export async function checkDecoder(): Promise<void> {
  const version = new Ffmpeg(process.env.VERBOLO_FFMPEG).version()
  console.log(`Media is decoded by ${version}`)
}
