// Who starts Verbolo to use it works in the cloud environment "live", unless they name another one, or a deployment.
// `npm run dev` doesn't come by here.
import { readFileSync } from 'node:fs'
import { homedir } from 'node:os'
import { join } from 'node:path'

const names = ['VERBOLO_ENVIRONMENT', 'VERBOLO_DEPLOYMENT']
const isChosen = names.some(name => process.env[name]) || isNamedByUser()
if (!isChosen) process.env.VERBOLO_ENVIRONMENT = 'live'

/** The application reads this file itself, but after the process's own variables. */
function isNamedByUser() {
  try {
    const text = readFileSync(join(homedir(), '.config', 'verbolo', '.env'), 'utf8')
    return names.some(name => new RegExp(`^\\s*(export\\s+)?${name}\\s*=\\s*\\S`, 'm').test(text))
  } catch {
    return false
  }
}
