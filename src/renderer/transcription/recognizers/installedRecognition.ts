// A cloud has its models. The services on this computer have what is installed, and the person has to know.
import {
  type InstalledModels,
  type InstalledRecognition,
  installedModelsPath,
} from '../../../protocols/installedModels'
import { http_service_default } from '../../foundation/cloud/httpService'
import { Settings } from '../../foundation/settings/Settings'
import { isEnglishLanguageCode } from '../../resources/languages'
import { strings } from '../../resources/strings'
import { updateNotificationState } from '../../stores/useUiOptionsStore'

let installed: InstalledRecognition | undefined
let hasToldOfRoughRecognizer = false

/** As the services last described it; nothing where the deployment isn't the built-in one. */
export const getInstalledRecognition = () => installed

/** Never fails: without an answer only an estimate is off, or a notice missing. */
export async function refreshInstalledRecognition(): Promise<void> {
  if (!Settings.deployment.isBuiltIn) return
  try {
    const address = new URL(installedModelsPath, Settings.deployment.deepgramUrl).href
    installed = (await http_service_default.getWithNvxAuthToken<InstalledModels>(address))?.recognition
  } catch (error) {
    console.warn('Unable to learn which recognizer is installed', error)
  }
}

/** Says once that the rough recognizer is at work, and every time why no words will come. */
export async function announceRecognizer(languageCode: string): Promise<void> {
  // The model may have been fetched since the start.
  await refreshInstalledRecognition()
  const show = (notice: string | null) => updateNotificationState('recognizerNotice', notice)
  const texts = strings.recognizerNotice
  if (installed?.recognizer === 'none') return show(texts.missing)
  if (installed?.recognizer !== 'rough') return show(null)
  if (!isEnglishLanguageCode(languageCode)) return show(texts.onlyEnglish)
  if (!hasToldOfRoughRecognizer) show(texts.rough)
  hasToldOfRoughRecognizer = true
}
