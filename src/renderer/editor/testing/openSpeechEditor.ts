import { mkdirSync, readdirSync, writeFileSync } from 'node:fs'
import { dirname, join, relative } from 'node:path'
import { onTestFinished } from 'vitest'
import { asWav } from '../../../engine/testing/testSpeech'
import type { EditTime } from '../../../engine/times'
import { startTestServices } from '../../../services/testing/startTestServices'
import { installTestAligner } from '../../alignment/testing/installTestAligner'
import { signInTo } from '../../foundation/cloud/testing/signInTo'
import { getPath } from '../../foundation/messages/systemRequests'
import { channelFeatures } from '../../foundation/settings/featureSwitches'
import { Settings } from '../../foundation/settings/Settings'
import { runWorkersHere } from '../../workers/testing/runWorkersHere'
import { openTestEditor } from './openTestEditor'

/** The test editor with the real services, recognizer and aligner, and no question before an import. */
export async function openSpeechEditor(...scenes: string[]) {
  runWorkersHere()
  const test = await openTestEditor(...scenes)
  const services = await startTestServices()
  const [settings, features] = [{ ...Settings }, { ...channelFeatures }]
  onTestFinished(async () => {
    await services.close()
    const { transcribeOnImport, autoNormalizeOnImport, errorSimulation, transcriptionLanguageCode } = settings
    Object.assign(Settings, {
      transcribeOnImport,
      autoNormalizeOnImport,
      errorSimulation,
      transcriptionLanguageCode,
    })
    Object.assign(channelFeatures, features)
  })
  await signInTo(services)
  await installTestAligner(test.messenger)
  Settings.showImportOptionsDialog = false
  // It keeps the aligner's copy of the sound.
  channelFeatures.enableDebugMode = false
  mkdirSync(test.recordings, { recursive: true })
  const home = dirname(test.recordings)
  const temporaryFolder = (await getPath('temp'))._unsafeUnwrap()

  const recorded = test.editor.project.audioModel.getSources()

  return Object.assign(test, {
    services,
    /** Answers the path. */
    writeSound(name: string, ...parts: Uint8Array[]): string {
      writeFileSync(join(home, name), asWav(...parts))
      return join(home, name)
    },
    import: (path: string, sceneStart: EditTime | null = null) =>
      test.editor.importing.importAudio(path, sceneStart),
    /** The copies of sound that the application has made and not removed. */
    listCopies: () =>
      [temporaryFolder, test.recordings]
        .flatMap(folder =>
          readdirSync(folder, { recursive: true, encoding: 'utf8' }).map(name => join(folder, name)),
        )
        .filter(
          path => /\.(wav|opus|mp3|mp4)$/.test(path) && dirname(path) !== home && !recorded.includes(path),
        )
        .map(path => relative(test.recordings, path)),
  })
}
