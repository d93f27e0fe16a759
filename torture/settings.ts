import { fork } from 'node:child_process'
import { once } from 'node:events'
import { appendFileSync, mkdtempSync, readdirSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { setTimeout } from 'node:timers/promises'
import { fileURLToPath } from 'node:url'
import type { Report } from '../bench/measuring'
import { randomFrom } from '../src/engine/testing/random'
import { openShell } from '../src/shell/openShell'

const ROUNDS = Number(process.env.ROUNDS ?? 100)
const LONGEST_LIFE = 60

// The process that gets killed runs this file, too.
if (process.argv[1] === fileURLToPath(import.meta.url)) writeUntilKilled(process.argv[2]!)

function openSettings(folder: string) {
  const shell = openShell({
    name: 'Torture',
    version: '1',
    id: 'torture',
    isPackaged: true,
    userDataFolder: folder,
  })
  return shell.openStore('settings')
}

/** Notes each value once it is stored. */
function writeUntilKilled(folder: string): never {
  const settings = openSettings(folder)
  process.send!('writing')
  for (let count = Number(settings.get('count') ?? 0) + 1; ; count++) {
    settings.set('recentProjects', Array(500).fill(`/projects/talk ${count}.verbolo`))
    settings.set('count', count)
    appendFileSync(join(folder, 'journal'), `${count}\n`)
  }
}

/** Kills a process that writes settings, at random moments. The next start has to find the last or last but one. */
export async function run(report: Report): Promise<void> {
  const seed = Number(process.env.SEED ?? Date.now() % 1e9)
  const random = randomFrom(seed)
  const folder = mkdtempSync(join(tmpdir(), 'torture-'))
  let interrupted = 0
  let last = 0
  for (let round = 0; round < ROUNDS; round++) {
    const writing = fork(fileURLToPath(import.meta.url), [folder])
    await once(writing, 'message')
    await setTimeout(random.next() * LONGEST_LIFE)
    writing.kill('SIGKILL')
    await once(writing, 'exit')

    const files = readdirSync(folder)
    const journal = files.includes('journal') ? readFileSync(join(folder, 'journal'), 'utf8') : ''
    // A process that dies before its first note goes on where the one before it stopped.
    const noted = Math.max(last, Number(journal.trimEnd().split('\n').at(-1)))
    const settings = openSettings(folder)
    const found = Number(settings.get('count') ?? 0)
    if (
      (found !== noted && found !== noted + 1) ||
      readdirSync(folder).some(file => file.includes('damaged'))
    ) {
      throw new Error(`Round ${round} of seed ${seed}: found ${found} after ${noted}, in ${folder}`)
    }
    last = found
    if (files.some(file => file.endsWith('.partial'))) interrupted++
  }
  rmSync(folder, { recursive: true })
  report('killed', `${ROUNDS} times`)
  report('of these in the middle of a write', `${interrupted} times`)
}
