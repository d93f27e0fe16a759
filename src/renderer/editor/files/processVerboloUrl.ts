import { err, ok, type Result } from 'neverthrow'
import { authCallbackPath, logoutAuthCallbackPath } from '../../../protocols/signIn'
import { readVerboloUrl } from '../../export/kelvista/readVerboloUrl'
import { verbolo_analytics_default as analytics } from '../../foundation/cloud/verboloAnalytics'
import { sendLocalCommand } from '../../foundation/commands/commandBus'
import { norvaneAudioImport } from '../../foundation/constants'
import { isFile } from '../../foundation/system/files'
import { getNodeShimForCurrentThread } from '../../foundation/system/nodeShim'
import type { Importing } from '../import/Importing'
import { isTextFile } from '../import/importText'
import type { Lifecycle } from './Lifecycle'

const deepLinkTargets = ['generateAudio', 'generateScript', 'generateAvatar', 'audioEffects'] as const
type DeepLinkTarget = (typeof deepLinkTargets)[number]

const isDeepLinkTarget = (value: string | null): value is DeepLinkTarget =>
  deepLinkTargets.some(target => target === value)

function parseDeepLinkTarget(url: URL): DeepLinkTarget | 'noop' {
  const target = url.searchParams.get('target')
  return isDeepLinkTarget(target) ? target : 'noop'
}

export interface AddressHost {
  readonly lifecycle: Pick<Lifecycle, 'loadNewProject'>
  readonly importing: Pick<Importing, 'importFile'>
}

/** Follows an address of our own scheme. Any web page can send one, so nothing in it is trusted. */
export async function processVerboloUrl(
  editor: AddressHost,
  address: string,
  didNotImportCallback: () => Promise<void> | undefined,
): Promise<Result<'import' | 'navigate' | 'auth' | 'auth-logout', Error>> {
  // Not the parser's error, which repeats the address: that may hold a sign-in code.
  if (!URL.canParse(address)) return err(new Error('An address among the arguments can’t be parsed'))
  const url = new URL(address)
  if (url.pathname.endsWith(norvaneAudioImport)) {
    const media = await readVerboloUrl(url)
    if (media.isErr()) return err(media.error)
    sendLocalCommand('importFromKelvista', media.value)
    return ok('import')
  }
  const target = url.host.includes('navigate') ? parseDeepLinkTarget(url) : null
  try {
    if (target === 'generateAudio' && (await handleGenerateAudioDeepLink(editor, url))) return ok('navigate')
  } catch (cause) {
    return err(new Error('Failed to generate audio from Kelvista import', { cause }))
  }

  await didNotImportCallback()
  if (url.host.includes(authCallbackPath)) {
    sendLocalCommand('onSigninCallback', url)
    return ok('auth')
  }
  if (url.host.includes(logoutAuthCallbackPath)) return ok('auth-logout')
  if (!target) return err(new Error(`Bad pathname or hostname: ${url.pathname} ${url.host}`))
  if (target !== 'noop') navigate(target)
  return ok('navigate')
}

/** Makes a new project of the notes that the address names. False when the user keeps the open one. */
async function handleGenerateAudioDeepLink(editor: AddressHost, url: URL): Promise<boolean> {
  if (!(await editor.lifecycle.loadNewProject())) return false
  const notes = url.searchParams.get('notes')
  try {
    if (notes && (await editor.importing.importFile(await findLocalNotes(notes), null, 'kelvista'))) {
      analytics.scriptAdded({ 'script source': 'import', app: 'kelvista', 'in new project': 'yes' })
    }
  } catch (error) {
    console.error('The notes can’t be imported', error)
  }
  navigate('generateAudio')
  return true
}

/** Throws for all but a text file on this computer: even looking at a share tells its server who is asking. */
async function findLocalNotes(address: string): Promise<string> {
  const { protocol, host } = new URL(address)
  const isLocal = protocol === 'file:' && host === ''
  const path = isLocal ? getNodeShimForCurrentThread().url.fileURLToPath(address) : ''
  if (/^[\\/]{2}/.test(path) || !isTextFile(path) || !(await isFile(path))) {
    throw new Error(`${address} is no text file on this computer`)
  }
  return path
}

function navigate(target: DeepLinkTarget): void {
  sendLocalCommand('resetUi')
  sendLocalCommand('navigate', target)
}
