import { isFenraVST } from '../../../../engine/effects'
import type { Project } from '../../../../engine/Fenra'
import type { EditTime } from '../../../../engine/times'
import { RENDER_TAIL_DURATION_IN_SECONDS } from '../../../foundation/constants'
import type { CancelToken } from '../../../foundation/tasks/cancellation'
import type { ExportSettings } from './ExportSettings'
import { type ProgressCallback, ProjectExporter } from './ProjectExporter'

const running = new Set<Promise<unknown>>()

/** Media must stay where they are until then. Undefined when nothing is being exported. */
export const whenExportsEnd = () => (running.size > 0 ? Promise.allSettled(running) : undefined)

/** Exports a range of a copy of the project: nothing that an export changes reaches the open one. */
export function exportAudio(...order: Parameters<typeof exportCopy>): Promise<void> {
  const exporting = exportCopy(...order).finally(() => running.delete(exporting))
  running.add(exporting)
  return exporting
}

async function exportCopy(
  project: Project,
  file: string,
  start: EditTime,
  end: EditTime,
  settings: ExportSettings,
  onProgress?: ProgressCallback,
  cancelToken?: CancelToken,
): Promise<void> {
  const clone = await project.clone()
  const exporter = new ProjectExporter(clone, file)
  try {
    const tail = needsRenderTail(clone) ? RENDER_TAIL_DURATION_IN_SECONDS * clone.editRate : 0
    if (tail > 0) clone.rippleInsertSilence(end, tail, false, true)
    await exporter.export(settings, start, end + tail, onProgress, cancelToken)
  } finally {
    exporter.dispose()
    clone.dispose()
  }
}

/** Plug-ins that the user added may still sound after the last sample, as a reverb does. */
function needsRenderTail(project: Project): boolean {
  return project.getEffects().some((id, index) => !isFenraVST(id) && project.isEffectEnabled(index))
}
