import { EventEmitter } from 'node:events'
import { existsSync, statSync } from 'node:fs'
import { dirname, resolve } from 'node:path'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import type { CliResponse, Outcome } from '../../cli/response'
import { channelFeatures } from '../../renderer/foundation/settings/featureSwitches'
import { runCliHost } from './runCliHost'

beforeEach(() => {
  channelFeatures.verboloCli = true
  // The client's own, which would end this process.
  const listening = vi.spyOn(process, 'once').mockReturnThis()
  onTestFinished(() => listening.mockRestore())
})

const done = (action: string, result = {}): Outcome => ({ action, ok: true, result })

interface World {
  respond(actions: Outcome[], more?: Partial<CliResponse>): void
  child: EventEmitter
  endOtherInstance(): void
  pass(seconds: number): void
  fillDisk(): void
}
type Step = (world: World) => void

/** One step happens during each of the client's pauses, on a clock of its own. */
async function run(line: string, steps: Step[] = [], isRunning = true) {
  const seen = {
    printed: [] as string[],
    sent: [] as readonly string[],
    resultFile: '',
    folderMode: 0,
    time: 0,
  }
  let response: string | null = null
  let folder = ''
  let isDiskFull = false
  const ended = Promise.withResolvers<void>()
  const child = Object.assign(new EventEmitter(), { unref() {} })
  const world: World = {
    child,
    endOtherInstance: ended.resolve,
    respond(actions, more) {
      response = JSON.stringify({ actions, ...more })
    },
    pass(seconds) {
      seen.time += seconds * 1000
    },
    fillDisk() {
      isDiskFull = true
    },
  }
  const code = await runCliHost(['node', 'main.js', ...line.split(' ')], {
    dependencies: {
      async forwardToRunningInstance(args) {
        seen.sent = args
        return isRunning
      },
      whenInstanceEnds: () => ended.promise,
      getDataFolder: () => resolve('/data'),
      checkRoom() {
        if (isDiskFull) throw new Error('The disk is full')
      },
      spawn(_program, args) {
        seen.sent = args
        return child
      },
      readResponse(path) {
        folder = dirname(path)
        seen.folderMode ||= statSync(folder).mode
        return response
      },
      writeTextFile(path, text) {
        if (path === 'locked') throw new Error('no rights')
        seen.resultFile = text
      },
      writeOutput: (stream, text) =>
        void seen.printed.push(stream === 'stdout' ? text : `! ${text.split('\n').at(-1)}`),
      cwd: () => resolve('/here'),
      now: () => seen.time,
      async sleep(milliseconds) {
        seen.time += milliseconds
        steps.shift()?.(world)
      },
    },
  })
  expect(existsSync(folder)).toBe(false)
  return { code, ...seen }
}

test('outcomes and progress are printed once each, as they come', async () => {
  const outcomes = [done('export-file'), done('export-file', { status: 'completed' })]
  const failure: Outcome = { action: 'delete-selection', ok: false, error: 'Nothing selected' }
  const at = (percent: number) => ({ progress: { type: 'loading', percent } as const, complete: false })
  const { code, printed, resultFile } = await run(
    '--export-file --file-path a --export-file --file-path b --delete-selection --result-file results',
    [
      world => world.respond([], at(12)),
      world => world.respond(outcomes.slice(0, 1), at(19)),
      world => world.respond([...outcomes, failure], { ...at(100), complete: true }),
    ],
  )
  expect(printed).toEqual([
    'Working: 10%',
    `Completed --export-file: filePath=${JSON.stringify(resolve('/here/a'))}`,
    `Completed --export-file: filePath=${JSON.stringify(resolve('/here/b'))} status="completed"`,
    'Working: 100%',
    '! Nothing selected',
  ])
  expect([code, JSON.parse(resultFile)]).toEqual([1, { ok: false, actions: [...outcomes, failure] }])
})

test('an instance is started with the data folder, full paths and a response file that only this user reaches', async () => {
  const { sent, folderMode, printed } = await run(
    '--user-data-dir data --nvxdev --import-audio --source=--a.wav --result-file results --interactive',
    [world => world.respond([done('import-audio')])],
    false,
  )
  expect(sent).toEqual([
    ...'main.js --user-data-dir data --verbolo-cli-host --import-audio'.split(' '),
    `--source=${resolve('/here/--a.wav')}`,
    '--interactive',
    expect.stringMatching(/^--cli-response-file=.*verbolo-cli-\d+-0\.json$/),
  ])
  expect(printed[0]).toBe('! Ignored before the first action: --nvxdev')
  if (process.platform !== 'win32') expect(folderMode & 0o077).toBe(0)
})

const answer: Step = world => world.respond([done('login')])
const exit =
  (code: number): Step =>
  world =>
    world.child.emit('exit', code)
const wait: Step = () => {}
const endOther: Step = world => world.endOtherInstance()
const longWork = [1, 2, 3].map(
  (minutes): Step =>
    world => {
      world.pass(600)
      world.respond([], { complete: false, minutes })
    },
)

test.each<[string, boolean, Step[], string]>([
  [
    'answers and ends between two looks',
    false,
    [world => [answer(world), exit(1)(world)]],
    'Completed --login',
  ],
  ['hands the line to a quicker one', false, [exit(0), wait, wait, answer], 'Completed --login'],
  ['hands it to one that ends', false, [exit(0), endOther], '! Verbolo exited (code unknown)'],
  ['fails', false, [exit(3)], '! Verbolo exited (code 3)'],
  ['is out of date', false, [exit(6)], '! An Verbolo update is available.'],
  [
    'can’t be started',
    false,
    [world => world.child.emit('error', new Error('gone'))],
    '! Unable to launch Verbolo: gone',
  ],
  ['ran before and is killed', true, [endOther], '! Verbolo exited (code unknown)'],
  ['sleeps with the computer', true, [world => world.pass(3600), answer], 'Completed --login'],
  ['works for half an hour', true, [...longWork, answer], 'Completed --login'],
  ['falls silent', true, longWork, '! Verbolo did not respond within 660s'],
  ['can’t answer any more', true, [world => world.fillDisk()], '! The disk is full'],
  ['ends since it can’t answer', false, [world => [world.fillDisk(), exit(1)(world)]], '! The disk is full'],
])('an instance that %s', async (_what, isRunning, steps, start) => {
  const { code, printed } = await run('--login', [...steps], isRunning)
  expect([code, printed.map(line => line.slice(0, start.length))]).toEqual([
    start.startsWith('!') ? 1 : 0,
    [start],
  ])
})

test('a line that quits ends after its instance', async () => {
  const steps: Step[] = [world => world.respond([done('quit')]), wait, world => world.pass(5), endOther]
  const { code, time } = await run('--quit', steps)
  expect([code, Math.floor(time / 1000)]).toEqual([0, 5])
})

test('a result file that can’t be written fails the line', async () => {
  expect(await run('--login --result-file locked', [answer])).toMatchObject({
    code: 1,
    printed: ['Completed --login', '! Unable to write --result-file "locked": no rights'],
  })
})

test.each([
  ['--exprot-file --file-path a.wav --quit', '--exprot-file is no action. Did you mean --export-file?'],
  ['--save-project --file-path /', 'requires a --file-path with a name'],
])('%s reaches no instance and ends with 2', async (line, message) => {
  const { code, sent, printed } = await run(line)
  expect([code, sent, printed]).toEqual([2, [], [expect.stringContaining(message)]])
})

test.each(['--login', '--import-audio'])('%s doesn’t write its results over a project', async line => {
  const { resultFile, code } = await run(`--result-file Talk.verbolo ${line}`, [answer])
  expect([resultFile, code > 0]).toEqual(['', true])
})

test.each([
  ['--import-audio', 2, ['arguments']],
  ['--login --quit', 1, ['login', 'quit']],
])('with the switch off "%s" reaches no instance', async (line, expectedCode, failed) => {
  channelFeatures.verboloCli = false
  const { code, sent, resultFile } = await run(`--result-file results ${line}`)
  expect([code, sent]).toEqual([expectedCode, []])
  expect(JSON.parse(resultFile).actions).toMatchObject(failed.map(action => ({ action, ok: false })))
})
