import { mkdirSync, readdirSync, symlinkSync, writeFileSync } from 'node:fs'
import { dirname, join, relative } from 'node:path'
import { onTestFinished } from 'vitest'
import { asWav, listTestModel } from '../../../engine/testing/testSpeech'
import type { EditTime } from '../../../engine/times'
import { startTestServices } from '../../../services/testing/startTestServices'
import { getAlignerConfigPathsForModel } from '../../alignment/alignerPaths'
import { signInTo } from '../../foundation/cloud/testing/signInTo'
import { invokableCommands } from '../../foundation/messages/requestNames'
import { getPath } from '../../foundation/messages/systemRequests'
import { requireAlignerModel } from '../../foundation/settings/alignerLanguages'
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
  await installAlignerModel()
  test.messenger.mainMessages.handle(invokableCommands.alignerIsReady, () => true)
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

/** A download would take seconds for every test. */
async function installAlignerModel(): Promise<void> {
  const paths = await getAlignerConfigPathsForModel(requireAlignerModel('en-US'))
  const folder = dirname(paths[0])
  mkdirSync(folder, { recursive: true })
  for (const [index, file] of listTestModel(folder).entries()) symlinkSync(file, paths[index])
}
