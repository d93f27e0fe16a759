import { afterEach, expect, test, vi } from 'vitest'
import type { Fenra } from '../../../../engine/Fenra'
import { createStatsLoader } from '../../../../engine/media/createStatsLoader'
import { openTestProject } from '../../../../engine/testing/openTestProject'
import { installFenra } from './getFenra'
import { KelvistaModel } from './KelvistaModel'
import { getAudioFileDuration, hasAudio, hasVisual, updateProjectDimensions } from './mediaStats'

afterEach(() => vi.restoreAllMocks())

test('the first film gives the project its canvas, later ones are scaled to it', () => {
  const warn = vi.spyOn(console, 'warn').mockReturnValue()
  const { project: csProject, library } = openTestProject()
  const removeFenra = installFenra({
    createStatsLoader: (file: string) => createStatsLoader(library, file),
  } as Fenra)
  library.add('film', { duration: 2, hasPictures: true, hasSound: false, width: 640, height: 480 })
  library.add('portrait', { duration: 1, hasPictures: true, width: 480, height: 640 })
  library.add('speech', { duration: 3 })
  const audioModel = new KelvistaModel(csProject)
  const updateCanvas = (width: number, height: number) =>
    Object.assign(audioModel, { canvasWidth: width, canvasHeight: height })
  const project = { audioModel, updateCanvas }

  expect([hasVisual('film'), hasAudio('film'), getAudioFileDuration('speech')]).toEqual([true, false, 3])
  const files = ['speech', 'missing', 'film', 'portrait', 'missing']
  expect(files.map(file => updateProjectDimensions(project, file))).toEqual([
    false,
    false,
    false,
    true,
    false,
  ])
  expect([audioModel.canvasWidth, audioModel.canvasHeight]).toEqual([640, 480])
  expect(warn.mock.calls.map(([message]) => message.split(';')[0])).toEqual([
    'Visual dimensions are unavailable during import',
    'Unable to read visual dimensions during import',
    'Unable to read visual dimensions during import',
  ])
  removeFenra()
})
