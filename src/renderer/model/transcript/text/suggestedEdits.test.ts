import { expect, test } from 'vitest'
import { Settings } from '../../../foundation/settings/Settings'
import { Transcript } from '../Transcript'
import { word } from '../testing/speech'

test('counts fillers and pauses, and how many of them can still be heard', () => {
  const transcript = new Transcript([
    word('um', 0, 1),
    word(',', 1, 2),
    word('uh', 2, 3, { hasSilence: true }),
    word('uh', 3, 4, { scriptOnly: true }),
    word('that', 4, 5, { isRepeat: true }),
    word('that', 5, 6),
    word('Very', 6, 7, { isRepeat: true }),
    word('very', 7, 8),
    word('', 8, 9, { hasSilence: true }),
  ])
  const ignored = Settings.repeatFilterList
  Settings.repeatFilterList = ['very']
  const counts = (mode: string) => Object.values(transcript.getSuggestedEditCounts(mode))
  expect(counts('hesitations')).toEqual([2, 1, 2, 1])
  expect(counts('repeats')).toEqual([1, 1, 2, 1])
  expect(counts('all')).toEqual([3, 2, 2, 1])
  expect(transcript.getHesitations(true)).toHaveLength(3)
  Settings.repeatFilterList = ignored
})
