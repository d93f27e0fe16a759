import type { Seconds } from '../../engine/times'
import { invokeMainThread } from '../foundation/messages/systemRequests'
import {
  willCloudAlignerRunForLanguage,
  willLocalAlignerRunForLanguage,
} from '../foundation/settings/alignerLanguages'
import { getAlignerConfigPathsForLanguageCode } from './alignerPaths'
import type { AlignerStrategy } from './strategies/AlignerStrategy'
import { createLocalAlignerStrategy } from './strategies/createLocalAlignerStrategy'
import { createWebAlignerStrategy } from './strategies/createWebAlignerStrategy'

/** Only the form that the chosen aligner needs is asked for: encoding an hour takes a while. */
export interface SoundToAlign {
  /** The project's. */
  readonly storageDirectory: string
  getOpusBuffer(): Promise<Uint8Array<ArrayBuffer>>
  /** With 16 bits and one channel. */
  exportWavToPath(path: string): Promise<unknown>
}

type AlignerChoice = { strategy: AlignerStrategy; shouldAlign: true } | { strategy: null; shouldAlign: false }

const noAligner: AlignerChoice = { strategy: null, shouldAlign: false }

/** The aligner of the language, if it has one that is ready. */
export async function createAlignerStrategy(
  sound: SoundToAlign,
  duration: Seconds,
  code: string,
): Promise<AlignerChoice> {
  if (willCloudAlignerRunForLanguage(code)) {
    return {
      strategy: createWebAlignerStrategy(await sound.getOpusBuffer(), code, duration),
      shouldAlign: true,
    }
  }
  if (!willLocalAlignerRunForLanguage(code)) return noAligner
  if (!(await invokeMainThread('alignerIsReady', code))) {
    console.warn(
      `Warning, local alignment should have been runnable for language code ${code}, but there was no installed models for it. Skipping alignment.`,
    )
    return noAligner
  }
  const files = await getAlignerConfigPathsForLanguageCode(code)
  const strategy = await createLocalAlignerStrategy(files, sound.storageDirectory, path =>
    sound.exportWavToPath(path),
  )
  return { strategy, shouldAlign: true }
}
