import { execFile, spawn, spawnSync } from 'node:child_process'
import { chmodSync, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { delimiter, dirname, join, resolve } from 'node:path'
import { createInterface } from 'node:readline'
import { promisify } from 'node:util'
import { expect, onTestFinished, test } from 'vitest'
import { asWav, bytesOfReading, hasTestSpeech, readings } from '../../src/engine/testing/testSpeech'
import { app_info_default } from '../../src/renderer/foundation/appInfo'
import { openTerminal } from '../commandLine/openTerminal'
import { NameServer } from './NameServer'
import { openDesktop } from './startApplication'

const NOBODY = 65534
/** Only an administrator can look with the eyes of somebody else. */
const isAdministrator = process.getuid?.() === 0
/** A container's administrator may not. */
const canServeNames = isAdministrator && spawnSync('unshare', ['--mount', 'true']).status === 0

test.runIf(hasTestSpeech && isAdministrator)(
  'while a recording is transcribed, another user of the computer can read nothing of it, and no library notes its use',
  async () => {
    const desktop = await openDesktop()
    openTerminal(desktop, { hasDisplay: true })
    const inHome = (...path: string[]) => join(desktop.home, ...path)
    // Others get as far as into a usual home folder.
    for (const folder of [dirname(desktop.home), desktop.home]) chmodSync(folder, 0o755)
    // As an older version has left it.
    const configuration = inHome('.config', 'verboloapp')
    mkdirSync(join(configuration, 'logs'), { recursive: true })
    writeFileSync(join(configuration, 'logs', 'main.log'), 'What was said\n')
    mkdirSync(inHome('temp'))
    chmodSync(inHome('temp'), 0o1777)
    writeFileSync(inHome('talk.wav'), asWav(bytesOfReading(readings.married)))
    // A recogniser that takes as long as the test does.
    mkdirSync(inHome('programs'))
    writeFileSync(
      inHome('programs', 'pocketsphinx_batch'),
      '#!/bin/sh\ntouch "$0.runs"\nwhile [ -e "$0" ]; do sleep 0.1; done\n',
      { mode: 0o755 },
    )

    const run = desktop.run({
      args: ['--verbolo-cli-host', '--import-audio', `--source=${inHome('talk.wav')}`],
      isNewUser: true,
      variables: {
        VERBOLO_USER_DATA: undefined,
        TMPDIR: inHome('temp'),
        PATH: [inHome('programs'), process.env.PATH].join(delimiter),
      },
    })
    await Promise.race([
      expect.poll(() => readdirSync(inHome('programs'))).toContain('pocketsphinx_batch.runs'),
      run.ended.then(() => expect.fail(run.readOutput())),
    ])

    expect(readdirSync(inHome('temp')).filter(name => name.startsWith('verbolo-import-'))).not.toEqual([])
    const folders = [inHome('temp'), configuration]
    const search = spawnSync('find', [...folders, '-readable', '-not', '-type', 'l'], {
      cwd: '/',
      uid: NOBODY,
      gid: NOBODY,
      encoding: 'utf8',
    })
    expect(search.stdout).toBe(`${inHome('temp')}\n`)
    // What the library of the speech models leaves as soon as it may report its use.
    const files = readdirSync(desktop.home, { recursive: true, encoding: 'utf8' })
    expect(files.filter(name => /deviceid$|mat-debug/.test(name))).toEqual([])
  },
)

test.runIf(hasTestSpeech && canServeNames)(
  'from its start to its end the application asks for no host, and leaves nothing that another user can read',
  async () => {
    const desktop = await openDesktop()
    openTerminal(desktop, { hasDisplay: true })
    const names = await NameServer.open()
    onTestFinished(() => names.close())
    const temporary = join(desktop.home, 'temp')
    mkdirSync(temporary)
    for (const folder of [dirname(desktop.home), desktop.home]) chmodSync(folder, 0o755)
    chmodSync(temporary, 0o1777)
    writeFileSync(join(desktop.home, 'talk.wav'), asWav(bytesOfReading(readings.married)))
    const { VERBOLO_SPEECH_MODEL, VERBOLO_VOICE_MODEL } = process.env
    const env = {
      ...desktop.variables,
      VERBOLO_SPEECH_MODEL,
      VERBOLO_VOICE_MODEL,
      VERBOLO_USER_DATA: undefined,
      TMPDIR: temporary,
    }
    const run = async (...command: string[]) => {
      const [program, ...args] = names.wrap(join(desktop.home, 'names'), process.execPath, ...command)
      await promisify(execFile)(program!, args, { cwd: desktop.home, env })
    }
    const verbolo = (line: string) => run(resolve('scripts/verbolo.mjs'), ...line.split(' '))

    const configuration = join(desktop.home, '.config', 'verboloapp')
    mkdirSync(configuration)
    // Its user has seen the first steps, which would keep the line from its work.
    const settings = JSON.stringify({ lastVersionSeen: app_info_default.version, shouldPromptLanguage: true })
    writeFileSync(join(configuration, 'norvane-verbolo-config-production.json'), settings, { mode: 0o600 })
    const onlooker = watchAsNobody(temporary, configuration)
    onTestFinished(onlooker.stop)
    await verbolo('--interactive --import-audio --source talk.wav --list-voices --file-path voices.json')
    const [voice] = JSON.parse(readFileSync(join(desktop.home, 'voices.json'), 'utf8')).voices
    await verbolo(
      `--generate-voiceover --text Hello --voice ${voice.id} --export-file --file-path talk.mp3 --quit`,
    )
    expect([...names.heard]).toEqual([])
    // The folder is closed as the application starts.
    expect([...onlooker.seen].filter(path => path !== configuration)).toEqual([temporary])

    // Both would have noticed.
    await run('-e', 'fetch("http://verbolo.example").catch(() => {})')
    expect([...names.heard]).toContain('verbolo.example')
    writeFileSync(join(temporary, 'open'), '')
    await expect.poll(() => [...onlooker.seen]).toContain(join(temporary, 'open'))
  },
)

/** Looks all the time which of the files somebody else could read. */
function watchAsNobody(...folders: string[]) {
  const seen = new Set<string>()
  const script = 'while :; do find "$@" -readable -not -type l 2>/dev/null; done'
  const watching = spawn('sh', ['-c', script, 'sh', ...folders], { cwd: '/', uid: NOBODY, gid: NOBODY })
  createInterface(watching.stdout).on('line', line => seen.add(line))
  return { seen, stop: () => void watching.kill() }
}
