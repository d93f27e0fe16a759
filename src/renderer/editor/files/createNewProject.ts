import { err, ok, type Result } from 'neverthrow'
import { verbolo_analytics_default } from '../../foundation/cloud/verboloAnalytics'
import { getTemporaryRecordingFullPath } from '../../foundation/settings/defaultFolders'
import { Settings } from '../../foundation/settings/Settings'
import { makeVerboloProject } from '../../model/project/projectFactory'
import type { VerboloProject } from '../../model/project/VerboloProject'
import { resetCreateFlyoutPanelActiveTab } from '../../stores/useUiOptionsStore'

export async function createNewProject({
  sampleRate,
}: Pick<AudioContext, 'sampleRate'>): Promise<Result<VerboloProject, null>> {
  verbolo_analytics_default.newProject()
  const recordingsFolder = await getTemporaryRecordingFullPath()
  if (recordingsFolder.isErr()) return err(null)
  const project = makeVerboloProject(sampleRate, recordingsFolder.value, true)
  forgetScriptIdeas()
  return ok(project)
}

/** What was asked of the script writer belongs to the project that it was asked for. */
export function forgetScriptIdeas(): void {
  resetCreateFlyoutPanelActiveTab()
  Settings.savedScriptGenParams = { ...Settings.savedScriptGenParams, keywords: '' }
}
