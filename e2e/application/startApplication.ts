// How tests start the application. What a test opens here ends with it; when it fails, a picture of the screen and the
// log stay in .cache/failed-tests.
import { resolve } from 'node:path'
import { afterAll, beforeAll, beforeEach, onTestFinished, type TestContext } from 'vitest'
import { Desktop, type RunningApplication, type StartOptions } from './Desktop'

/** The application on a new desktop, for this test. */
export async function startApplication(options?: StartOptions): Promise<RunningApplication> {
  return (await openDesktop()).start(options)
}

/** For a test that prepares files first, or starts the application more than once. */
export async function openDesktop(screenSize?: string): Promise<Desktop> {
  const desktop = await Desktop.open(screenSize)
  onTestFinished(context => keepEvidenceOfFailure(desktop, context).finally(() => desktop.close()))
  return desktop
}

/** One start for all tests of a file, which must leave it as they found it. The result is filled in before they run. */
export function shareApplication(options?: StartOptions): RunningApplication {
  const shared = {} as RunningApplication
  beforeAll(async () => {
    shared.desktop = await Desktop.open()
    Object.assign(shared, await shared.desktop.start(options))
  })
  beforeEach(() => onTestFinished(context => keepEvidenceOfFailure(shared.desktop, context)))
  afterAll(() => shared.desktop?.close())
  return shared
}

async function keepEvidenceOfFailure(desktop: Desktop, { task }: TestContext): Promise<void> {
  if (task.result?.state !== 'fail') return
  const folder = resolve('.cache/failed-tests', task.name.replace(/\W+/g, '-').slice(0, 100))
  const ends = await desktop.keepEvidence(folder)
  console.error(`The screen and the logs are in ${folder}. They end:\n${ends}`)
}
