import { buffer } from 'node:stream/consumers'
import { pictureArguments } from '../../export/encoderArguments'
import type { FramePlan } from '../../pictures/FramePlan'
import { mapAhead } from '../programs/mapAhead'
import { type Pass, passesOf, timesOf } from './Pass'
import type { PictureFiles } from './PictureFiles'
import { type RunningPass, startPass, unreadable } from './startPass'

/** So much of the empty canvas is encoded once and then repeated: encoding hours of one colour would take hours. */
const SECONDS_OF_CANVAS = 4

/**
 * The frames of a plan as one bare H.264 stream. Each pass is decoded and encoded in one process, so that no whole
 * frame has to come through this one. Fails where pictures are lost. The signal ends all that still runs.
 */
export async function* encodePictures(
  plan: FramePlan,
  bitrate: number,
  files: PictureFiles,
  signal: AbortSignal,
): AsyncGenerator<Buffer> {
  const output = { format: 'yuv420p', arguments: [...pictureArguments(bitrate), '-f', 'h264'] } as const
  const start = (pass: Pass) => blamingFile(pass, startPass(files, plan, pass, output, signal))
  // Now, and not after an hour of work.
  for (const picture of plan.pictures) await blamingFile({ picture }, files.describe(picture.path))

  const repeatedFrames = Math.ceil(SECONDS_OF_CANVAS * plan.frameRate)
  let repeated: Buffer | undefined
  const started = mapAhead(passesOf(plan), 2, async pass => {
    const repeats = pass.picture ? 0 : Math.floor((pass.frameCount - 1) / repeatedFrames)
    const rest = { ...pass, frameCount: pass.frameCount - repeats * repeatedFrames }
    return { pass, repeats, running: await start(rest) }
  })
  for await (const { pass, repeats, running } of started) {
    for (let round = 0; round < repeats; round++) {
      repeated ??= await buffer(bytesOf(pass, await start({ ...pass, frameCount: repeatedFrames })))
      yield repeated
    }
    yield* bytesOf(pass, running)
    if (pass.picture && [...timesOf(pass, plan.frameRate)].some(time => running.log.isLost(time))) {
      throw unreadable(pass.picture, 'A part of the file is damaged or gone.')
    }
  }
}

async function* bytesOf(pass: Pass, { bytes, ended }: RunningPass): AsyncGenerator<Buffer> {
  yield* bytes
  await blamingFile(pass, ended)
}

function blamingFile<Outcome>({ picture }: Pick<Pass, 'picture'>, work: Promise<Outcome>): Promise<Outcome> {
  return work.catch(error => Promise.reject(picture ? unreadable(picture, error) : error))
}
