import { spawnSync } from 'node:child_process'
import { chmodSync, mkdirSync, readdirSync, writeFileSync } from 'node:fs'
import { delimiter, dirname, join } from 'node:path'
import { expect, test } from 'vitest'
import { asWav, bytesOfReading, hasTestSpeech, readings } from '../../src/engine/testing/testSpeech'
import { openTerminal } from '../commandLine/openTerminal'
import { openDesktop } from './startApplication'

const NOBODY = 65534
/** Only an administrator can look with the eyes of somebody else. */
const isAdministrator = process.getuid?.() === 0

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
