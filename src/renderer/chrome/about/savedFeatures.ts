/*
 * Keeps the feature switches as `name=true` or `name=false` lines in an `.env` file under the
 * user's home folder. Saving and clearing share one path: read the file, drop the lines of known
 * switches, append the new ones and write the result. Failures are logged and come back as a text
 * for the user.
 */
import { ResultAsync } from 'neverthrow'
import { app_info_default } from '../../foundation/appInfo'
import { channelFeatures, featureSwitchDefaultStates } from '../../foundation/settings/featureSwitches'
import { dirname, ENOENT, join, makeDirectory, readFile } from '../../foundation/system/files'
import { getNodeShimForCurrentThread } from '../../foundation/system/nodeShim'
import { getErrorFromUnknown } from '../../foundation/tasks/errors'
import { strings } from '../../resources/strings'

// Switches outlast a run as variables in the user's environment file, which holds their other variables too.

const getVariable = (name: string) => `verbolo-${app_info_default.getFeatureSwitchChannel()}-${name}`

/** Fails with a sentence for the user. */
export const saveFeatures = () =>
  replaceSwitchLines(Object.entries(channelFeatures).map(([name, isOn]) => `${getVariable(name)}=${isOn}`))

export function clearSavedFeatures() {
  // Happens before the file is written, so the defaults hold in this run even if the write fails.
  Object.assign(channelFeatures, featureSwitchDefaultStates)
  return replaceSwitchLines([])
}

function replaceSwitchLines(switchLines: readonly string[]): ResultAsync<void, string> {
  const file = join(getNodeShimForCurrentThread().os.homedir(), '.config', 'verbolo', '.env')
  // Names include the channel, so lines saved for another channel are kept.
  const variables = new Set(Object.keys(featureSwitchDefaultStates).map(getVariable))
  // Finds the name in `export NAME = true` as well as in `NAME=true`. Comments and blank lines
  // match no switch and are kept.
  const isSwitchLine = (line: string) =>
    variables.has(/^\s*(?:export\s+)?([^=\s]+)\s*=/.exec(line)?.[1] ?? '')

  async function rewrite() {
    // A file that doesn't exist counts as empty. Any other read error stops here, before lines
    // that couldn't be read are replaced.
    const text = await readFile(file).catch(error => (error.code === ENOENT ? '' : Promise.reject(error)))
    // Without dropping the last line break, `split` would give an empty last line, and each save
    // would add a blank one.
    const lines = text ? text.replace(/\n$/, '').split('\n') : []
    const kept = lines.filter(line => !isSwitchLine(line))
    await replaceContent(file, [...kept, ...switchLines].map(line => `${line}\n`).join(''))
  }
  return ResultAsync.fromPromise(rewrite(), error => {
    console.error('Unable to write the feature switches', error)
    return strings.featureSwitchModal.notSaved(file, getErrorFromUnknown(error).message)
  })
}

/** A full disk must not cost the user's own lines, which may hold keys. */
async function replaceContent(file: string, text: string): Promise<void> {
  const files = getNodeShimForCurrentThread().fs.promises
  await makeDirectory(dirname(file))
  const partial = `${file}.${crypto.randomUUID()}.partial`
  try {
    await files.writeFile(partial, text, { mode: 0o600 })
    const isLink = (await files.lstat(file).catch(() => undefined))?.isSymbolicLink
    // A link stays one.
    await (isLink ? files.writeFile(file, text) : files.rename(partial, file))
  } finally {
    await files.rm(partial, { force: true })
  }
}
