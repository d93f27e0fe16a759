import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import { setTimeout } from 'node:timers/promises'
import { getFenra } from '../src/renderer/model/project/engine/getFenra'
import { makeVerboloProjectFromFenraProject } from '../src/renderer/model/project/projectFactory'
import { open, openWorkspace, save, saveAs } from '../src/renderer/model/project/testing/openWorkspace'
import { median, type Report, timeUntilDone } from './measuring'
import { makeSpeechProject } from './speechProject'

const ROUNDS = 15

/** Saving and opening three hours of speech: 30,000 words in 300 scenes. Its media are in their place already. */
export async function run(report: Report): Promise<void> {
  console.info = () => {}
  const workspace = openWorkspace()
  try {
    const folder = join(workspace.projects, 'Talk')
    mkdirSync(workspace.recordings)
    const project = makeVerboloProjectFromFenraProject(
      makeSpeechProject(getFenra(), workspace.recordings),
      workspace.recordings,
    )
    await saveAs(project, folder)

    const saving: number[] = []
    const stretches: number[] = []
    for (let round = 0; round < ROUNDS; round++) {
      project.setOutputDb(-round)
      const stretch = measureStretches()
      saving.push(await timeUntilDone(() => save(project)))
      stretches.push(await stretch.end())
    }
    project.dispose()

    const opening: number[] = []
    for (let round = 0; round < ROUNDS; round++) {
      let opened = project
      opening.push(
        await timeUntilDone(async () => {
          opened = await open(join(folder, 'Talk.verbolo'))
        }),
      )
      opened.dispose()
    }
    // An opened project still looks for its media.
    await setTimeout(200)
    report('save', milliseconds(saving), '400 ms')
    report('longest stretch that a save holds the page', milliseconds(stretches), '50 ms')
    report('open', milliseconds(opening), '700 ms')
  } finally {
    workspace.dispose()
  }
}

/** How long nothing else could run, at most. */
function measureStretches() {
  let longest = 0
  let last = performance.now()
  let isOver = false
  const look = () => {
    const now = performance.now()
    longest = Math.max(longest, now - last)
    last = now
    if (!isOver) setImmediate(look)
  }
  setImmediate(look)
  return {
    async end() {
      await setTimeout(0)
      isOver = true
      return longest
    },
  }
}

const milliseconds = (times: number[]) => `${median(times).toFixed(1)} ms`
