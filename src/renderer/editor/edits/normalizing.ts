import type { EditTime } from '../../../engine/times'
import type { VerboloProject } from '../../model/project/VerboloProject'

/** Evens out the level of the scenes that haven't been yet. All at once the first time, so they keep their balance. */
export async function normalizeProject(project: VerboloProject): Promise<void> {
  const { sectionsModel } = project.transcriptModel
  const starts = sectionsModel.getSectionTimes()
  const open = starts.filter(
    start => !((sectionsModel.getSectionKeyframeDataAtTime(start).gainRatio ?? 0) > 0),
  )
  if (open.length === 0) return
  await project.updateAsync(async () => {
    if (open.length < starts.length) {
      for (const start of open) await normalizeScene(project, start)
      return
    }
    const ratio = await project.audioEdits.normalizeVolume(0, project.durationEditTime)
    for (const start of sectionsModel.getSectionTimes()) {
      sectionsModel.modifySectionKeyframeDataAtTime(start, 'gainRatio', ratio)
    }
  })
}

/** The scene in which the selection starts, also when it has been normalized before. */
export async function normalizeSection(project: VerboloProject): Promise<void> {
  const time = project.selectionManager.currentSelection?.[0]
  if (time === undefined) return
  const start = project.transcriptModel.sectionsModel.getCurrentSectionStartTime(time) ?? 0
  await project.updateAsync(() => normalizeScene(project, start))
}

async function normalizeScene(project: VerboloProject, start: EditTime): Promise<void> {
  const { sectionsModel } = project.transcriptModel
  const end = sectionsModel.getSectionEndTime(start)
  const ratio = await project.audioEdits.normalizeVolume(start, end)
  // An edit during the measuring may have moved the scene; a scene without its ratio is only measured again.
  if (sectionsModel.hasSectionAtTime(start))
    sectionsModel.modifySectionKeyframeDataAtTime(start, 'gainRatio', ratio)
}
