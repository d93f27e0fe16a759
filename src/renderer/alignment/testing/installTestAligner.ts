/*
 * Links the test model's files to the paths where the aligner's files are expected, and answers
 * the question whether the aligner is ready with yes.
 */
import { mkdirSync, symlinkSync } from 'node:fs'
import { dirname } from 'node:path'
import { listTestModel } from '../../../engine/testing/testSpeech'
import { invokableCommands } from '../../foundation/messages/requestNames'
import { requireAlignerModel } from '../../foundation/settings/alignerLanguages'
import type { TestMessenger } from '../../foundation/testing/TestMessenger'
import { getAlignerConfigPathsForModel } from '../alignerPaths'

/** Puts the aligner for English in its place. A download would take seconds for every test. */
export async function installTestAligner({ mainMessages }: TestMessenger): Promise<void> {
  const paths = await getAlignerConfigPathsForModel(requireAlignerModel('en-US'))
  const folder = dirname(paths[0])
  mkdirSync(folder, { recursive: true })
  // Files and paths are paired by index, so both lists need the same order, and there may not be
  // more files than paths.
  for (const [index, file] of listTestModel(folder).entries()) symlinkSync(file, paths[index])
  mainMessages.handle(invokableCommands.alignerIsReady, () => true)
}
