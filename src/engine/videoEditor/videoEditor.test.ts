/*
 * Checks the link between a project and the video editor through whole projects whose files lie in
 * memory. Most tests call `initNewEditList()` to fix the original, edit the project, save the list
 * as "list" and compare its segments, so what is edited before that call belongs to the original.
 * The others cover the copies written for the video editor, the end of a session and the registry
 * of moves. Ten units make a second here: 0.7 seconds of new speech appear as `new+7`.
 */
import { expect, onTestFinished, test, vi } from 'vitest'
import type { EngineProject } from '../project/EngineProject'
import { filesInMemory } from '../testing/filesInMemory'
import { openTestProject } from '../testing/openTestProject'
import { randomFrom } from '../testing/random'
import { ORIGINAL_KEY } from './EditList'
import type { Segment } from './findCuts'
import { MoveRegistry } from './MoveRegistry'

/** "0+5 new+2" for the original's first five units and two new ones. */
function describeList(project: EngineProject, files: Map<string, string>): string {
  project.saveEditList('list')
  const segments: Segment[] = JSON.parse(files.get('list')!).segments
  // `??` and not `||`, because a segment from 0 is the start of the original and not new.
  return segments.map(({ from, duration }) => `${from ?? 'new'}+${duration}`).join(' ')
}

/** What is heard in each unit. */
function listUnits({ timeline }: EngineProject): string[] {
  const units: string[] = []
  timeline.sound.forEach(({ source, offset }, start, end) => {
    // The unit's place in its recording is noted and not its time, so that the same sound has the
    // same name wherever it was moved: the third unit of source 1 is `1:2`.
    for (let unit = 0; unit < end - start; unit++) units.push(source ? `${source}:${offset + unit}` : '-')
  })
  return units
}

// The original is a for 0–10, b for 10–20, a pause for 20–24 and a again for 24–34. Neighbouring
// pieces that go on in the original are joined. Of the longer pause, 7 units, the first 4 are the
// old pause and join what is before them, and 3 are new: `0+24 new+3 24+10`. After the cut up to
// the pause, the pause is known by its end at 24, hence `20+14`.
test.each<[string, (project: EngineProject) => unknown, string]>([
  ['nothing', () => {}, '0+34'],
  ['a cut through two recordings', project => project.rippleDelete(8, 4), '0+8 12+22'],
  ['a pause made shorter', project => project.rippleDelete(20, 3), '0+21 24+10'],
  ['a pause made longer', project => project.rippleInsertSilence(22, 3, true, true), '0+24 new+3 24+10'],
  ['a cut up to a pause', project => project.rippleDelete(15, 5), '0+15 20+14'],
  ['a cut before the first of two copies', project => project.rippleDelete(0, 2), '2+32'],
  ['the second copy shortened', project => project.rippleDelete(24, 2), '0+24 26+8'],
  ['an undo of what was done before the link', project => project.undo(), '0+24'],
  ['new speech', project => project.rippleReplace(10, 5, '/media/new.wav', true, false), '0+10 new+7 15+19'],
])('the edit list tells of %s', (_, edit, expected) => {
  const { project, files, library } = openTestProject('a10 b10')
  library.add('/media/new.wav', { duration: 0.7 })
  project.rippleInsertSilence(20, 4, true, true)
  project.rippleInsert(24, '/media/a.wav', true, false)
  project.initNewEditList()
  edit(project)
  expect(describeList(project, files)).toBe(expected)
})

test.each([1, 2, 3, 4, 5])(
  'cutting the original by the list gives the project, after random edits (%i)',
  seed => {
    // The seed makes a failing run repeatable. The cut before the link leaves 80 of 90 units in
    // the original; an undo or a restored deletion point can bring back the other 10, which the
    // list must then call new.
    const random = randomFrom(seed)
    const { project, files } = openTestProject('a30 b20 c40')
    project.rippleDelete(25, 10)
    project.initNewEditList()
    const original = listUnits(project)
    for (let step = 0; step < 100; step++) {
      const [time, length] = [random.below(project.duration + 1), 1 + random.below(6)]
      // The picked edit is run by the call at the end. The 0 among the times gives the restoring
      // something to pick when there is no deletion point.
      random.pick([
        () => project.rippleDeleteRangeAndCreateDeletionPoint(time, length),
        () => project.restoreDeletionPointAtTime(random.pick([0, ...project.timesOfDeletionPoints()])),
        () => project.rippleInsertSilence(time, length, true, true),
        () => project.copy(time, length),
        () => project.paste(time),
        () => project.undo(),
        () => project.redo(),
      ])()
      // Saving after each step, and not just at the end, shows which edit broke the list.
      project.saveEditList('list')
      const cut = (JSON.parse(files.get('list')!).segments as Segment[]).flatMap(({ from, duration }) =>
        from === null ? Array(duration).fill('new') : original.slice(from, from + duration),
      )
      // Units are compared by content, so either copy of a repeated unit will do. The original has
      // no pause, which makes each silent unit `new` as well.
      expect(cut).toEqual(listUnits(project).map(unit => (original.includes(unit) ? unit : 'new')))
    }
  },
)

test('a film without sound is cut by its pictures', () => {
  const { project, files, library } = openTestProject()
  library.add('/media/mute.mp4', { duration: 2, hasSound: false, hasPictures: true })
  project.rippleInsert(0, '/media/mute.mp4', true, false)
  project.initNewEditList()
  // All 20 units are silent. If the list went by the sound alone, it would tell of silence and not
  // of the pictures 0–5 and 10–20.
  project.rippleDelete(5, 5)
  expect(describeList(project, files)).toBe('0+5 10+10')
})

test('the list goes on after the project was opened again, also when half of its file is left', async () => {
  const { project, files, reopen } = openTestProject('a10 b10')
  project.initNewEditList()
  project.rippleDelete(8, 12)
  project.saveEditList('whole')
  files.set('half', '{"format":1,"ed')
  const json = await project.toJSON('')
  // The original is kept twice, in the project's metadata and in the list's file. This makes a
  // project that has lost the first, so that each pair below has one usable place left.
  project.removeMetadata(ORIGINAL_KEY)
  const forgetful = await project.toJSON('')

  for (const [text, list] of [
    [json, 'half'],
    [forgetful, 'whole'],
  ]) {
    const opened = reopen(text)
    opened.loadEditList(list)
    // Its number would be that of "b", of which nothing is left.
    opened.rippleInsert(8, '/media/a.wav', true, false)
    // With b's old number the inserted recording would be taken for b, and the list would say
    // `10+10`.
    expect(describeList(opened, files)).toBe('0+8 new+10')
  }
  // With both places lost, saving throws until a load was tried. That load throws too, but leaves
  // a list that can be saved.
  const lost = reopen(forgetful)
  expect(() => lost.saveEditList('list')).toThrow('no edit list')
  expect(() => lost.loadEditList('half')).toThrow()
  expect(describeList(lost, files)).toBe('0+8')
})

test('the copies for the video editor hold the clips, and an asset plays as a project', async () => {
  const { project, files, reopen } = openTestProject('a10')
  project.rippleDelete(2, 3)
  await project.saveBackwardCompatibleProject('older', '/media')
  await project.saveKVBAssetProject('asset', '')
  expect(JSON.parse(files.get('older')!)).toMatchObject({
    sourceBin: [{ src: 'a.wav', number: 1 }],
    tracks: {
      sound: [
        { start: 0, duration: 2, source: 1, offset: 0 },
        { start: 2, duration: 5, source: 1, offset: 5 },
      ],
      pictures: [],
    },
  })
  // An asset must hold a complete project, which opens like any project file.
  const played = reopen(JSON.stringify(JSON.parse(files.get('asset')!).project))
  expect(listUnits(played)).toEqual(listUnits(project))
})

// The second map is cut off in the middle. It must stay as it is, since writing it anew would lose
// the other sessions.
test.each([
  ['{"ours":"a","theirs":"b"}', '{"theirs":"b"}'],
  ['{"ours":"a","theirs', '{"ours":"a","theirs'],
])('a session ends, for good, with the map %s', (map, expected) => {
  const { project, files } = openTestProject('a10')
  files.set('map', map)
  project.setMetadata('kvbKelvistaSessionId', 'ours')
  project.setMetadata('projectLanguage', 'en')
  project.initNewEditList()
  project.rippleDelete(0, 1)
  // Nothing has run yet: the session is ended by the matcher that is called next, in either
  // branch.
  const end = expect(() => project.terminateKVBSession('map'))
  if (map === expected) end.toThrow()
  else end.not.toThrow()
  // An undo must not bring the link back. Metadata without the `kvb` prefix survives the end.
  project.undo()
  const keys = ['kvbKelvistaSessionId', ORIGINAL_KEY, 'projectLanguage']
  expect([files.get('map'), ...keys.map(project.getMetadata)]).toEqual([expected, '', '', 'en'])
})

test('the registry tells of a change, follows a session to its last place, and forgets only that one', async () => {
  // The clock has to be replaced before `setCallback`, which starts the first timer.
  vi.useFakeTimers()
  onTestFinished(() => void vi.useRealTimers())
  const files = new Map<string, string>()
  const registry = new MoveRegistry('registry', filesInMemory(files))
  const callback = vi.fn()
  registry.setCallback(callback)
  expect(registry.findLocation('/a')).toEqual([-1, ''])

  const ended = { id: 2, from: '/other', to: '' }
  const moves = [{ id: 1, from: '/a', to: '/b' }, ended, { id: 3, from: '/b', to: '/c' }]
  files.set('registry', JSON.stringify({ moves }))
  // Long enough for several looks at the file, of which only the first finds a change.
  await vi.advanceTimersByTimeAsync(5000)
  expect(callback).toHaveBeenCalledOnce()
  expect([registry.findLocation('/a'), registry.findLocation('/other')]).toEqual([
    [3, '/c'],
    [2, ''],
  ])
  // Move 1 leads to `/b`, where move 3 starts, so it goes too. Move 2 is older as well but belongs
  // to another session.
  registry.removeOldIds(3)
  expect(JSON.parse(files.get('registry')!)).toEqual({ moves: [ended] })
  registry.dispose()
  expect(vi.getTimerCount()).toBe(0)
})
