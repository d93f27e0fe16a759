import { execFileSync } from 'node:child_process'
import { cpSync, writeFileSync } from 'node:fs'
import { dirname, join, resolve } from 'node:path'
import { setTimeout } from 'node:timers/promises'
import type { Report } from '../bench/measuring'
import { Desktop } from '../e2e/application/Desktop'
import { randomFrom } from '../src/engine/testing/random'
import { prepareKill } from './application/processTree'
import { BACKUP_INTERVAL, Session } from './application/Session'
import { Talk } from './application/Talk'

const ROUNDS = Number(process.env.ROUNDS ?? 50)
const ROUNDS_PER_HOME = 5
/** In every third home the project was never saved, and stays so for that long. */
const ROUNDS_UNSAVED = 2
const LONGEST_LIFE = 3000
const LONGEST_SAVE = 80

console.info = console.warn = () => {}

/**
 * Kills the whole application at random moments while somebody edits in its window. Each next start has to show the
 * project again, with all its sound, and no older than it was last seen to be saved or backed up.
 */
export async function run(report: Report): Promise<void> {
  execFileSync(process.execPath, ['scripts/build.mjs', '--if-changed'])
  const seed = Number(process.env.SEED ?? Date.now() % 1e9)
  const totals = { kills: 0, duringSaves: 0, edits: 0, file: 0, backup: 0, unsaved: 0, mostLost: 0 }
  while (totals.kills < ROUNDS) {
    const desktop = await Desktop.open()
    const talk = await Talk.create(desktop.home, (totals.kills / ROUNDS_PER_HOME) % 3 < 2)
    writeFileSync(
      join(desktop.dataFolder, 'norvane-verbolo-config-production.json'),
      JSON.stringify(talk.settings),
    )
    try {
      const rounds = Math.min(ROUNDS_PER_HOME, ROUNDS - totals.kills)
      let last: Killed | undefined
      // One start more than kills, which only looks at what the last one left.
      for (let round = 0; round <= rounds; round++) {
        const application = await Promise.race([
          desktop.start({ args: talk.isSaved ? [talk.file] : [] }),
          giveUpOnStart(),
        ])
        const session = new Session(application, talk)
        const { file, words } = await session.waitForProject()
        if ((await talk.read(file)) !== words) throw new Error(`The window doesn't show ${file}`)
        if (talk.isSaved) await talk.read(talk.file)
        if (last) {
          totals.mostLost = Math.max(totals.mostLost, measureLoss(last, words))
          totals[file === talk.file ? 'file' : talk.isSaved ? 'backup' : 'unsaved']++
        }
        if (round === rounds) break

        await session.waitForModal()
        const kill = prepareKill(application.process.pid!)
        last = await editAndKill(session, kill, seed + totals.kills, talk.isSaved || round >= ROUNDS_UNSAVED)
        await application.ended
        totals.kills++
        totals.edits += session.states.length - 1
        if (last.wasSaving) totals.duringSaves++
      }
    } catch (error) {
      const evidence = resolve('.cache/failed-tests/torture')
      await desktop.keepEvidence(evidence)
      cpSync(dirname(dirname(talk.file)), join(evidence, 'Projects'), {
        recursive: true,
        preserveTimestamps: true,
      })
      throw new Error(`Kill ${totals.kills} of seed ${seed}; screen, log and projects are in ${evidence}`, {
        cause: error,
      })
    } finally {
      talk.dispose()
      await desktop.close()
    }
  }
  report('killed', `${totals.kills} times`)
  report('of these in the middle of a save', `${totals.duringSaves} times`)
  report('edits made in the window', `${totals.edits}`)
  report('opened again from its file', `${totals.file} times`)
  report('from the backup that was offered', `${totals.backup} times`)
  report('from the backup of a project that was never saved', `${totals.unsaved} times`)
  report(`most work lost, with a backup every ${BACKUP_INTERVAL} ms`, `${totals.mostLost} ms`)
}

/** A start that fails waits for somebody to read of it. */
async function giveUpOnStart(): Promise<never> {
  await setTimeout(60_000, undefined, { ref: false })
  throw new Error('The application didn’t start')
}

interface Killed {
  session: Session
  time: number
  wasSaving: boolean
}

async function editAndKill(
  session: Session,
  kill: () => void,
  seed: number,
  maySave: boolean,
): Promise<Killed> {
  const random = randomFrom(seed)
  const saveBegins = Promise.withResolvers<void>()
  // Chance alone would hardly ever hit a save.
  const moment =
    maySave && random.below(2) === 0
      ? saveBegins.promise.then(() => setTimeout(random.next() * LONGEST_SAVE))
      : setTimeout(random.next() * LONGEST_LIFE)
  const editing = session.editUntilKilled(random, maySave, saveBegins.resolve)
  await Promise.race([editing, moment])
  const killed = { session, time: Date.now(), wasSaving: session.isSaving }
  session.markKilled()
  kill()
  await editing
  return killed
}

/** For how long the oldest edit that didn't come back had been made, in milliseconds. */
function measureLoss({ session: { states, safeState }, time }: Killed, words: string): number {
  const state = states.findLastIndex(state => state.words === words)
  if (state < safeState) throw new Error(`"${words}" came back, after "${states[safeState].words}" was safe`)
  return Math.max(0, time - (states[state + 1]?.time ?? time))
}
