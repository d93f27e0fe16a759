import { Ffmpeg } from '../../src/engine/node/Ffmpeg'
import { writeNumberedFilm } from '../../src/engine/testing/numberedFilm'
import { updateProjectDimensions } from '../../src/renderer/model/project/engine/mediaStats'
import type { VerboloProject } from '../../src/renderer/model/project/VerboloProject'
import { speech } from '../../src/renderer/model/transcript/testing/speech'

export const FILM_SIZE = { width: 320, height: 180 }

/** A scene of eight seconds. */
export const film = (words: string) => async (project: VerboloProject) => {
  const file = await project.generateFilePath('.mp4')
  await writeNumberedFilm(new Ffmpeg(), 8, FILM_SIZE, [file])
  project.audioEdits.rippleInsert(project.durationEditTime, file, {
    insertAction: 'addSectionWithEmptyData',
    transcriptItems: speech(words),
    scaleToFit: updateProjectDimensions(project, file),
  })
}
