import { execFileSync } from 'node:child_process'
import { mkdirSync } from 'node:fs'
import { join } from 'node:path'
import { Desktop } from '../e2e/application/Desktop'
import { EditorWindow } from '../e2e/editor/EditorWindow'
import type { Project } from '../src/engine/Fenra'
import { getFenra } from '../src/renderer/model/project/engine/getFenra'
import { makeVerboloProjectFromFenraProject } from '../src/renderer/model/project/projectFactory'
import { openWorkspace, saveAs } from '../src/renderer/model/project/testing/openWorkspace'
import { makeSpeechProject } from './speechProject'
import { WindowMeter } from './WindowMeter'

interface SpeechShape {
  /** Of 100 words and 36 seconds each. */
  sceneCount: number
  /** Joins them all. */
  isOneScene?: boolean
  /** Changes it before it is saved. */
  prepare?: (project: Project) => void
}

/** What is quick on the last must be as quick on the others. */
export const speechShapes = {
  '3 hours': { sceneCount: 300 },
  '3 hours in one scene': { sceneCount: 300, isOneScene: true },
  '3 minutes': { sceneCount: 5 },
} satisfies Record<string, SpeechShape>

export interface SpeechWindow {
  window: EditorWindow
  meter: WindowMeter
  /** Milliseconds by the clock, from the file's drop into the running application to the frame with its words. */
  openingTime: number
}

/** Opens a made-up talk in the real window, which fills a screen of 1920 × 1080, for as long as `measure` takes. */
export async function withSpeechWindow(shape: SpeechShape, measure: (opened: SpeechWindow) => Promise<void>) {
  execFileSync(process.execPath, ['scripts/build.mjs', '--if-changed'])
  const desktop = await Desktop.open('1920x1080')
  try {
    const file = await saveSpeechProject(desktop.home, shape)
    const window = new EditorWindow(await desktop.start())
    await window.page.setViewportSize({ width: 1920, height: 1080 })
    await window.button('Account').waitFor()
    const opening = await window.page.evaluateHandle(timeOpening)
    await window.drop(file)
    const openingTime = await opening.evaluate(({ time }) => time)
    await window.waitForDocument()
    await measure({ window, meter: await WindowMeter.attach(window.page), openingTime })
  } finally {
    await desktop.close()
  }
}

async function saveSpeechProject(
  home: string,
  { sceneCount, isOneScene, prepare }: SpeechShape,
): Promise<string> {
  console.info = () => {}
  const workspace = openWorkspace(home)
  mkdirSync(workspace.recordings)
  const speech = makeSpeechProject(getFenra(), workspace.recordings, sceneCount)
  if (isOneScene)
    for (const time of speech.sections.keyframeTimes().slice(1)) speech.sections.removeKeyframeAtTime(time)
  prepare?.(speech)
  const project = makeVerboloProjectFromFenraProject(speech, workspace.recordings)
  await saveAs(project, join(workspace.projects, 'Talk'))
  project.dispose()
  workspace.dispose()
  return project.fileOnDisk!
}

/** Runs in the page. */
function timeOpening() {
  const wait = async () => {
    await new Promise(resolve => addEventListener('drop', resolve, { capture: true, once: true }))
    const start = performance.now()
    while (!document.querySelector('.transcript-item')) await new Promise(requestAnimationFrame)
    await new Promise(resolve => setTimeout(resolve))
    return performance.now() - start
  }
  return { time: wait() }
}
