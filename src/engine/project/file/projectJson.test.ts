import { expect, test } from 'vitest'
import { openTestProject } from '../../testing/openTestProject'

/** With something in every part of the file. */
function openFullProject() {
  const opened = openTestProject('a10 b10 c10')
  const { project, library } = opened
  library.add('/film/film.mp4', { duration: 1, hasPictures: true, width: 640, height: 360, frameRate: 25 })
  project.rippleInsert(5, '/film/film.mp4', true, true)
  project.sections.addKeyframeAtTime(0, '{"sectionTitle":"Start"}')
  project.paragraphs.addKeyframeAtTime(0, '')
  project.setVolumeInRange(2, 4, 0)
  project.setVolumeNormalizationInRange(20, 5, 1.5)
  project.rippleDeleteRangeAndCreateDeletionPoint(1, 8)
  project.rippleDeleteRangeAndCreateDeletionPoint(0, 4)
  project.addEffect('VoiceLeveler', false)
  project.setEffectParameterValue(0, 'Processing', 0.25)
  project.setEffectMetaDataValue(0, 'currentPreset', 'loud')
  project.addEffect('VSTEffect-Gate', true)
  project.setEffectState(1, 'AAEC')
  project.enableEffect(1, false)
  project.setCanvasWidth(640)
  project.setCanvasColorRGBA(1, 2, 3, 4)
  project.setGain(0.75)
  project.setMetadata('projectLanguage', 'en')
  project.setAuthorVersionInfo('Verbolo', '2027.0.2', 'Windows')
  return opened
}

test('a project comes back as it was saved, and touches no media for that', async () => {
  const { project, library, files, reopen } = openFullProject()
  await project.save('/media/Talk.verbolo', '/media')
  const json = files.get('/media/Talk.verbolo')!
  project.dispose()
  const reopened = reopen(json, '/media')
  expect(library.openSounds).toBe(0)
  expect(JSON.parse(await reopened.toJSON('/media'))).toEqual(JSON.parse(json))
  expect(reopened.getEffectState(1)).toBe('AAEC')
  reopened.restoreDeletionPointAtTime(0)
  reopened.restoreDeletionPointAtTime(1)
  expect(reopened.duration).toBe(40)
  expect(reopened.undoCount).toBe(2)
})

test('the file says who wrote it, which media it needs and its metadata', async () => {
  const { project } = openFullProject()
  project.rippleDelete(0, project.duration)
  const file = JSON.parse(await project.toJSON('/media'))
  expect(file).toMatchObject({
    authoringClientName: { name: 'Verbolo' },
    metadata: { projectLanguage: 'en' },
  })
  // Only the deletion points still hold these two.
  expect(file.sourceBin.map(({ src }: { src: string }) => src)).toEqual(['a.wav', '/film/film.mp4'])
})

test('the first format, whose deletion points stand one inside the other, still opens', async () => {
  const { project, reopen } = openFullProject()
  const file = JSON.parse(await project.toJSON(''))
  const { deletions, ...timeline } = structuredClone(file.timeline)
  timeline.deletionPoints[0][1] = deletions[0]
  deletions[0].removed.deletionPoints[0][1] = deletions[1]
  expect(JSON.parse(await reopen(JSON.stringify({ ...file, format: 1, timeline })).toJSON(''))).toEqual(file)
})

test('authors and metadata may be missing', async () => {
  const { project, reopen } = openTestProject('a10')
  const { authoringClientName: _, metadata: __, ...file } = JSON.parse(await project.toJSON(''))
  expect(reopen(JSON.stringify(file)).duration).toBe(10)
})

// biome-ignore lint/suspicious/noExplicitAny: the tests damage what the types promise
type Damage = (file: any) => void

test.each<[string, Damage]>([
  ['project.timeline.volume should be', file => delete file.timeline],
  ['project.timeline.sound should be', file => delete file.timeline.sound],
  ['project.timeline.pictures should be as long', file => file.timeline.pictures.pop()],
  ['project.timeline.sound[1][0] should be', file => (file.timeline.sound[1][0] = -5)],
  ['project.timeline.sound[0][1] should be one of the sources', file => (file.timeline.sound[0][1] = 99)],
  ['project.timeline.transcription[1][0] should be', file => (file.timeline.transcription[1][0] = 0)],
  ['project.timeline.transcription[0][1] should be', file => (file.timeline.transcription[0][1] = 7)],
  ['a line that begins at 0', file => file.timeline.volume.shift()],
  ['project.timeline.deletions[0].removed', file => delete file.timeline.deletions[0].removed],
  ['should be one of the deletions', file => (file.timeline.deletions[0].removed.deletionPoints[0][1] = 0)],
  ['project.timeline.effects[0].parameters', file => (file.timeline.effects[0].parameters = 'loud')],
  ['project.sourceBin should be', file => (file.sourceBin = {})],
  ['project.editRate should be', file => (file.editRate = '705600000')],
  ['project.metadata.projectLanguage', file => (file.metadata.projectLanguage = 5)],
  ['newer version', file => (file.format = 99)],
])('a damaged file is refused with the reason: %s', async (reason, damage) => {
  const { project, reopen } = openFullProject()
  const file = JSON.parse(await project.toJSON(''))
  damage(file)
  expect(() => reopen(JSON.stringify(file))).toThrow(reason)
})

test.each([
  ['half a file', (json: string) => json.slice(0, json.length / 2)],
  ['an empty file', () => ''],
  ['something else', () => '[1, 2]'],
  ['nothing', () => 'null'],
])('%s is refused', async (_, damage) => {
  const { project, reopen } = openFullProject()
  const json = damage(await project.toJSON(''))
  expect(() => reopen(json)).toThrow('The project file is damaged')
})

test('thousands of deletions, each around the last, are saved and come back', async () => {
  const depth = 5000
  const { project, reopen } = openTestProject(`a${2 * depth + 2}`)
  for (let start = depth; start > 0; start--) project.rippleDeleteRangeAndCreateDeletionPoint(start, 2)
  project.unloadUnusedSources()
  const reopened = reopen(await project.toJSON(''))
  for (let start = 1; start <= depth; start++) reopened.restoreDeletionPointAtTime(start)
  expect([reopened.duration, reopened.timesOfDeletionPoints()]).toEqual([2 * depth + 2, []])
})
