import { getChildFiles, lastModified, unlinkIfExists } from '../renderer/foundation/files'
import { getTemporaryRecordingFullPath } from '../renderer/foundation/settings/defaultFolders'
import { Settings } from '../renderer/foundation/settings/Settings'

export type CleanupPolicy = 'never' | 'immediately' | 'sevendays'

const cutOff = new Date()
cutOff.setDate(cutOff.getDate() - 7)

/** Deletes recordings that belong to no saved project, as the user once chose. Never fails: the quit waits for it. */
export async function cleanupTemporaryRecordings(policy: CleanupPolicy): Promise<void> {
  if (Settings.cleanupOldTemporaryRecordings === 'never') return
  const folder = await getTemporaryRecordingFullPath()
  if (folder.isErr()) {
    return console.error('Unable to get temporary recording path, skipping cleanup.', folder.error)
  }
  const files = await getChildFiles(folder.value)
  if (files.isErr()) return console.error('Unable to get file list, skipping cleanup.', files.error)

  const outcomes = await Promise.allSettled(
    files.value.map(async file => {
      const isOld = (await lastModified(file)) < cutOff.getTime()
      if (policy === 'immediately' || (policy === 'sevendays' && isOld)) await unlinkIfExists(file)
    }),
  )
  const failure = outcomes.find(outcome => outcome.status === 'rejected')
  if (failure) console.error('Unable to cleanup temporary recordings:', failure.reason)
}
