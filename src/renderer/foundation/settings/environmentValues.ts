import { realtimeHubPath } from '../../../protocols/captionService'
import type { LocalService } from '../cloud/deployment'
import { isDevMode } from '../system/environment'
import { getEnvVar } from '../system/nodeShim'
import type { SettingsValues } from './defaultSettings'

/** The environment of a first start. Later ones use the stored choice. */
export function getDefaultEnvironment(): string {
  const chosen = getEnvVar('VERBOLO_ENVIRONMENT')
  if (!chosen) return isDevMode() ? 'dev' : 'live'
  console.info('Setting cloud environment from env var', chosen)
  return chosen
}

/** Points every service address of the settings at the environment; under an unknown name they have no value. */
export function applyEnvironment(settings: SettingsValues, name: string): void {
  settings.environment = name
  for (const [key, values] of Object.entries<Record<string, string>>(
    settings.deployment.perEnvironmentConfigs,
  )) {
    Reflect.set(settings, key, values[name])
  }
  applyLocalOverrides(settings)
}

/** Only a development build may call services on the developer's own machine. */
export function applyLocalOverrides(settings: SettingsValues): void {
  if (!isDevMode() || settings.environment !== 'dev') return
  const { localOverrideConfigs } = settings.deployment
  for (const [key, address] of Object.entries(localOverrideConfigs) as [LocalService, string][]) {
    if (!address || !settings.localEnvironmentOverrides[key]) continue
    console.info(`Applying local environment override for ${key}: ${address}`)
    settings[key] = address
  }
  if (
    localOverrideConfigs.captionServiceBaseUrl &&
    settings.localEnvironmentOverrides.captionServiceBaseUrl
  ) {
    settings.captionServiceRealtimeHubUrl = settings.captionServiceBaseUrl + realtimeHubPath
  }
}
