import { existsSync } from 'node:fs'
import { homedir } from 'node:os'
import { join } from 'node:path'

/** Variables of this user, such as choices of the feature-switch dialog. What the process was given comes first. */
export function loadUserEnvironment() {
  const file = join(homedir(), '.config', 'verbolo', '.env')
  if (!existsSync(file)) return
  try {
    process.loadEnvFile(file)
  } catch (error) {
    console.warn('Unable to load the environment file', error)
  }
}
