import { type InstalledModels, installedModelsPath } from '../../../protocols/installedModels'
import { http_service_default } from '../../foundation/cloud/httpService'
import { Settings } from '../../foundation/settings/Settings'

/** What the services on this computer have. Nothing for a cloud, which has all models, or without an answer. */
export async function readInstalledModels(
  languageCode = Settings.transcriptionLanguageCode,
): Promise<InstalledModels | undefined> {
  const { isBuiltIn, deepgramUrl } = Settings.deployment
  if (!isBuiltIn) return undefined
  try {
    const address = new URL(installedModelsPath, deepgramUrl)
    address.searchParams.set('language', languageCode)
    return (await http_service_default.getWithNvxAuthToken<InstalledModels>(address.href)) ?? undefined
  } catch (error) {
    console.warn('Unable to learn which models are installed', error)
    return undefined
  }
}
