import type { EditTime } from '../../../../../engine/times'
import type { SectionKeyframeData } from '../../../transcript/sections/ScriptSection'
import type { VerboloProject } from '../../VerboloProject'

/** Changes what the project remembers of each scene. Scenes that get no change stay as they are. */
export function upgradeSectionData<OldData>(
  project: VerboloProject,
  upgrade: (data: OldData, time: EditTime) => object | null | undefined | false,
): void {
  const { sectionsModel } = project.transcriptModel
  project.update(() => {
    for (const time of sectionsModel.getSectionTimes()) {
      const data = sectionsModel.getSectionKeyframeDataAtTime(time)
      const change = upgrade(data as OldData, time)
      if (change) sectionsModel.modifySectionAtTime(time, { ...data, ...change } as SectionKeyframeData)
    }
  })
}
