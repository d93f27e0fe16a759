import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, onTestFinished, test, vi } from 'vitest'
import { openWorkspace } from '../../../model/project/testing/openWorkspace'
import { TranscriptItem } from '../../../model/transcript/TranscriptItem'
import { compareTranscriptFiles } from './compareTranscriptFiles'

/** Words of half a second each, the first after `delay`. */
function toJson(text: string, delay: number) {
  const records = text
    .split(' ')
    .filter(Boolean)
    .map((word, at) => ({ text: word, start: delay + at / 2, end: delay + (at + 1) / 2 }))
  return JSON.stringify(TranscriptItem.mapSpeechRecognizerProcessedItems(records, 48_000, false))
}

async function compare(left: string, right: string, reportName = 'report.json') {
  const workspace = openWorkspace()
  onTestFinished(workspace.dispose)
  mkdirSync(workspace.projects)
  const files = ['left.json', 'right.json', 'out.diff', reportName].map(name =>
    join(workspace.projects, name),
  )
  writeFileSync(files[0], left)
  writeFileSync(files[1], right)
  for (const answer of [...files, 'OK']) workspace.dialogs.answerNext(answer)
  const logged = vi.spyOn(console, 'info').mockClear()
  await compareTranscriptFiles()
  return {
    claimsSuccess: logged.mock.calls.join().includes('is complete'),
    readDifferences: () => readFileSync(files[2], 'utf8').split('\n').slice(4).join('\n'),
    readReport: () => JSON.parse(readFileSync(files[3], 'utf8')),
  }
}

test('two transcripts give their differences with times, and their error rates', async () => {
  const result = await compare(
    toJson('So um the cat sat uh down', 0),
    toJson('so um a bat sat down . UH', 0.02),
  )
  expect(result.readDifferences()).toBe(
    [
      'SUBSTITUTE - transcript1[1, 2], transcript2[1.02, 2.02]\n< the cat\n---\n> a bat\n\n',
      'DELETE - transcript1[2.5, 3], transcript2[2.52, 2.52]\n< uh\n\n',
      'ADD - transcript1[3.5, 3.5], transcript2[3.02, 4.02]\n> . UH\n\n',
    ].join(''),
  )
  const report = result.readReport()
  expect(report).toMatchObject({
    numMatchingWords: 4,
    numSubstitutedChunks: 1,
    wordErrorRate: 7 / 11,
    wordErrorRateIgnoringGapsAndPunctuation: 6 / 10,
    hesitationErrorRate: 2 / 3,
    totalStartTimeDiscrepancy: expect.closeTo(3 * 0.02 + 0.48),
    totalWordLengthDiscrepancy: expect.closeTo(0),
    deletedHesitations: [{ text: 'uh', start: 2.5, end: 3 }],
  })
  expect(report.matchingWordsWithBadEndTimeDiscrepancy.at(-1)).toEqual({
    text: 'down',
    start: 2.52,
    end: 3.02,
    discrepancy: -0.48,
  })
  expect(result.claimsSuccess).toBe(true)
})

test('empty transcripts have no differences and no rates', async () => {
  const result = await compare('[]', '[]')
  expect([result.readDifferences(), result.readReport().wordErrorRate]).toEqual(['', null])
})

test.each([
  ['a report that can’t be written', '[]', 'no such folder/report.json'],
  ['a file that is no list', '{}', undefined],
  ['a list of something else', '[{ "text": "hello" }]', undefined],
])('%s ends the comparison without a word of success', async (_what, right, reportName) => {
  expect((await compare('[]', right, reportName)).claimsSuccess).toBe(false)
})
