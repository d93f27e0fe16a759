import { mkdirSync, truncateSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, onTestFinished, test } from 'vitest'
import { dialogSlot, onCancelInputDialog, onCloseInputDialog } from '../foundation/dialogs/inWindowDialogs'
import { Settings } from '../foundation/settings/Settings'
import { openWorkspace } from '../model/project/testing/openWorkspace'
import { promptUserForTemporaryRecordingCleanup as prompt } from './temporaryRecordings'

test('more than 2 GiB of temporary recordings bring the question, until it is answered', async () => {
  const { recordings, dispose } = openWorkspace()
  onTestFinished(dispose)
  const addSparseFile = (name: string, size: number) => {
    writeFileSync(join(recordings, name), '')
    truncateSync(join(recordings, name), size)
  }
  const answer = async (close: () => void) => {
    const asked = prompt()
    await expect.poll(() => dialogSlot.getState().show).toBe(true)
    close()
    await asked
    return Settings.cleanupOldTemporaryRecordings
  }

  // A question would keep these calls waiting.
  await prompt()
  mkdirSync(recordings, { recursive: true })
  addSparseFile('long.wav', 2 * 1024 ** 3)
  await prompt()

  addSparseFile('short.wav', 1)
  expect(await answer(onCancelInputDialog)).toBe(null)
  expect(await answer(() => onCloseInputDialog('never', false))).toBe('never')
  await prompt()
})
