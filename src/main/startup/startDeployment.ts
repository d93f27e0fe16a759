import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { createBuiltInDeployment } from '../../renderer/foundation/cloud/deployment'
import { parseDeployment } from '../../renderer/foundation/cloud/deploymentFile'
import { storeToken } from '../../renderer/foundation/cloud/signIn/storedTokens'
import { applyDeployment } from '../../renderer/foundation/settings/cloudEnvironments'
import { getNodeShimForCurrentThread } from '../../renderer/foundation/system/nodeShim'
import { getErrorFromUnknown } from '../../renderer/foundation/tasks/errors'
import { ServicesHost } from '../../services/host/ServicesHost'
import { answerFailedStart } from '../commandLine/answerFailedStart'
import { getDeploymentFile, shell } from '../preamble'
import { listShortcuts } from './listShortcuts'

export interface RunningDeployment {
  /** Hears of every address before the page has it opened in the browser. */
  announce(address: string): void
}

/** Points the settings at the services, and starts them where they are ours. Nothing when the file is of no use. */
export async function startDeployment(): Promise<RunningDeployment | undefined> {
  const file = getDeploymentFile()
  if (!file) return startBuiltInDeployment()
  try {
    applyDeployment(parseDeployment(readFileSync(file, 'utf8')))
    return { announce() {} }
  } catch (error) {
    const cause = `The deployment in ${file} can't be used: ${getErrorFromUnknown(error).message}`
    console.error(cause)
    answerFailedStart(cause)
    return undefined
  }
}

async function startBuiltInDeployment(): Promise<RunningDeployment> {
  const services = await ServicesHost.start({
    pageOrigin: shell.pages.origin,
    workFolder: join(shell.system.getPath('userData'), 'Services'),
    loginName: getNodeShimForCurrentThread().os.username(),
    shortcuts: listShortcuts(),
  })
  const { origin, account } = services.setup
  applyDeployment(createBuiltInDeployment(origin))
  // The page finds it as it would find the token of an earlier sign-in.
  await storeToken('refresh', account.refreshToken)
  return {
    announce(address) {
      if (!address.startsWith(`${origin}/authorize?`)) return
      const challenge = new URL(address).searchParams.get('code_challenge')
      if (challenge) services.announceChallenge(challenge)
    },
  }
}
