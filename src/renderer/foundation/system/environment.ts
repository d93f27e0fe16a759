import type { ResultAsync } from 'neverthrow'
import { app_info_default } from '../appInfo'
import { getPath } from '../messages/systemRequests'
import { getErrorFromUnknown } from '../tasks/errors'
import { join, makeDirectorySafe } from './files'
import { getEnvVar, isPackaged } from './nodeShim'

/** Any text turns it on, "false" too. */
export const isE2eTestMode = () => Boolean(getEnvVar('VERBOLO_E2E_TESTS'))
export const isDevMode = () => !isPackaged()

/** For the main process, whose environment holds more than the variables that both processes share. */
export function getBooleanEnvironmentVariableMainThread(name: string): boolean | undefined {
  const text = process.env[name]
  return text === undefined ? undefined : text.toLowerCase() === 'true'
}

/** The application's own folder inside the system folder "documents", "home" or "appData". */
export function getAndCreateStoragePath(systemFolder: string): ResultAsync<string, unknown> {
  return getPath(systemFolder).andThen(folder => {
    const storage = join(folder, app_info_default.name)
    return makeDirectorySafe(storage)
      .map(() => storage)
      .mapErr(getErrorFromUnknown)
  })
}
