import { execFileSync } from 'node:child_process'
import { cpSync, writeFileSync } from 'node:fs'
import { join, resolve } from 'node:path'
import type { Report } from '../bench/measuring'
import { catchOpenings } from '../e2e/application/catchOpenings'
import { Desktop, fakeMicrophone } from '../e2e/application/Desktop'
import { randomFrom } from '../src/engine/testing/random'
import { ScriptedModel } from '../src/services/languageModel/testing/ScriptedModel'
import { answerAsModel } from './wrongMoments/answerAsModel'
import { Belongings } from './wrongMoments/Belongings'
import { Visit } from './wrongMoments/Visit'

const ROUNDS = Number(process.env.ROUNDS ?? 8)
const DEEDS_PER_ROUND = 200
const WORKS_PER_ROW = 15

console.info = console.warn = () => {}

/**
 * Somebody does everything at the wrong moment, with keys, clicks, menus, dropped files and second starts, and answers
 * dialogs at random. No error may go unhandled, and after each row the window takes input, and its project saves and
 * opens. `SEED=… ROUNDS=1` makes the choices of a round again, as far as the timing lets it.
 */
export async function run(report: Report): Promise<void> {
  execFileSync(process.execPath, ['scripts/build.mjs', '--if-changed'])
  const firstSeed = Number(process.env.SEED ?? Date.now() % 1e9)
  for (let seed = firstSeed; seed < firstSeed + ROUNDS; seed++) {
    report(`keys, clicks and answers survived with seed ${seed}`, `${await playRound(seed)}`)
  }
}

async function playRound(seed: number): Promise<number> {
  const [random, modelRandom] = [randomFrom(seed), randomFrom(seed)]
  const [desktop, model] = [await Desktop.open('1280x800'), await ScriptedModel.listen()]
  const belongings = await Belongings.create(desktop.home)
  model.answer(request => answerAsModel(request, modelRandom))
  desktop.storeSettings(belongings.settings)
  const variables = { ...model.variables, ...catchOpenings(desktop).variables, VERBOLO_E2E_TESTS: undefined }
  const deeds: string[] = []
  const note = (deed: string) => deeds.push(`${new Date().toISOString().slice(11, -1)} ${deed}`)

  async function start(): Promise<Visit> {
    const file = random.pick(belongings.listProjects())
    note(`start: ${file}`)
    const browserFlags = fakeMicrophone(belongings.microphone)
    return new Visit(await desktop.start({ args: [file], variables, browserFlags }), belongings, random, note)
  }

  try {
    let visit = await start()
    for (let row = 0; deeds.length < DEEDS_PER_ROUND; row++) {
      if (visit.hasEnded) visit = await start()
      await visit.live(WORKS_PER_ROW, `Row ${row}`)
    }
    for (const file of belongings.listProjects()) await belongings.readWords(file)
    return deeds.length
  } catch (error) {
    const evidence = resolve(`.cache/failed-tests/torture-wrong-moments-${seed}`)
    await desktop.keepEvidence(evidence)
    writeFileSync(join(evidence, 'deeds.txt'), deeds.join('\n'))
    cpSync(belongings.projects, join(evidence, 'Projects'), { recursive: true })
    throw new Error(`Seed ${seed}; screen, log, deeds and projects are in ${evidence}`, { cause: error })
  } finally {
    model.close()
    belongings.dispose()
    await desktop.close()
  }
}
