import { describe, expect, test } from 'vitest'
import { getCliHelpText } from './helpText'
import { parseCliArguments } from './invocation'
import { hasCliArguments, isHeadlessCliInvocation } from './parseArguments'
import { formatCliProgress } from './progressLine'

const parse = (line: string) => parseCliArguments(line ? line.split(' ') : []).workflow

describe('a command line', () => {
  test('becomes a list of actions with their input', () => {
    const line =
      'verbolo talk.verbolo --result-file r.json --import-audio --source=a.wav --interactive --quit'
    expect(parse(line)).toEqual({
      actions: [
        { id: 'import-audio', input: { source: 'a.wav' } },
        { id: 'quit', input: {} },
      ],
      resultFile: 'r.json',
    })
  })

  test('keeps unknown options of a voice-over as parameters of the voice', () => {
    const line = '--generate_voiceover --voice v1 --text Hello --speed 1.2 --position 3.5'
    expect(parse(line).actions[0]!.input).toEqual({
      voice: 'v1',
      text: 'Hello',
      position: 3.5,
      voiceParameters: { speed: '1.2' },
    })
  })

  test.each([
    ['', 'At least one Verbolo CLI action is required'],
    ['--export-file --file-path', '--file-path requires a value'],
    ['--export-file --file-path --range all', '--file-path requires a value'],
    ['--export-file --range all', '--export-file requires --file-path'],
    ['--export-file --file-path=a --range some', '--range must be all or selection'],
    ['--import-audio --source a.wav extra', 'extra is not valid for --import-audio'],
    ['--import-audio --constructor a.wav', '--constructor is not valid for --import-audio'],
    ['--quit --login', '--quit must be the last CLI argument'],
    ['--list-voices --file-path a --kind mine', '--kind must be stock, custom or all'],
    ['--search-transcript --file-path a --mode pauses --text b', '--text is only valid with --mode text'],
    [
      '--search-transcript --file-path a --text b --select-match 1.5',
      '--select-match must be a positive integer',
    ],
    ['--search-transcript --file-path a --select-match 0x1', '--select-match must be a number'],
    ['--replace-transcript-text --text a --start 1', '--start and --end must be provided together'],
    [
      '--replace-transcript-text --text a --start 1 --end 1',
      '--start must be non-negative and --end must be greater than --start',
    ],
    [
      '--generate-voiceover --voice v --text a --text-file b',
      '--generate-voiceover accepts either --text or --text-file, not both',
    ],
    ['--login --result-file', '--result-file requires a value'],
  ])('%s fails', (line, message) => {
    expect(() => parse(line)).toThrow(new Error(message))
  })

  test('runs without a window unless it asks for one', () => {
    expect(hasCliArguments(['verbolo', 'talk.verbolo'])).toBe(false)
    expect(isHeadlessCliInvocation(['--list_voices'])).toBe(true)
    expect(isHeadlessCliInvocation(['--list_voices', '--interactive'])).toBe(false)
  })
})

test('the help names each action with its spellings and options', () => {
  const lines = getCliHelpText().split('\n')
  const start = lines.indexOf('  --list-voices, --list_voices  List available voices.')
  expect(lines.slice(start + 1, start + 3)).toEqual([
    '    --file-path <string> (required)  Output file path.',
    '    --language <string>  Language filter.',
  ])
  expect(lines).toContain(
    '    --position <number>  Replace the section at this position in seconds; without it the text becomes a new section at the end.',
  )
})

test.each([
  [{ type: 'loading', percent: 47, message: 'Importing...' }, 'Importing: 40%'],
  [{ type: 'loading', percent: Number.NaN, message: 'One\r\ntwo' }, 'One two...'],
  [{ type: 'app-update', percent: null, message: 'ignored' }, 'Updating Verbolo...'],
  [{ type: 'aligner-download', percent: 135 }, 'Downloading Alignment Engine: 100%'],
  [{ type: 'loading', percent: -3 }, 'Working: 0%'],
] as const)('progress %o reads "%s"', (report, line) => {
  expect(formatCliProgress(report)).toBe(line)
})
