import { mkdtemp, readdir } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { isRunning } from '../../engine/node/files/processFolders'
import { shell } from '../preamble'
import { checkDecoder } from '../requests/mediaHost'
import { removeOwn } from '../storage/removeOwn'

/**
 * Tries the media engine before the editor needs it: its code in a hidden page, and the program that decodes for it.
 * Fails with a reason for the log when either doesn't start.
 */
export async function checkNativeEngineLoads(): Promise<void> {
  await Promise.all([openEngineCheckWindow(), checkDecoderInOwnFolder()])
}

async function checkDecoderInOwnFolder() {
  await removeStaleEngineCheckFolders(tmpdir())
  const folder = await mkdtemp(join(tmpdir(), `verbolo-fenra-check-${process.pid}-`))
  await checkDecoder({ ...process.env, TEMP: folder, TMP: folder })
}

/** Folders of starts that have ended. Each start leaves its own to a later one. */
export async function removeStaleEngineCheckFolders(temporaryFolder: string): Promise<void> {
  const names = await readdir(temporaryFolder).catch(error => {
    console.warn('Unable to enumerate residual Fenra check temp folders.', error)
    return []
  })
  for (const name of names) {
    const processId = Number(/^verbolo-fenra-check-([1-9]\d*)-/.exec(name)?.[1])
    if (!Number.isSafeInteger(processId) || isRunning(processId)) continue
    try {
      await removeOwn(join(temporaryFolder, name))
    } catch (error) {
      console.warn('Unable to remove residual Fenra check temp folder.', error)
    }
  }
}

async function openEngineCheckWindow(): Promise<void> {
  const window = shell.createWindow({ neverShown: true, width: 100, height: 100 })
  const failure = new Promise<never>((_, reject) => {
    window.onBridgeError(error => {
      console.error('Error attempting fenra-check', error)
      reject(new Error('Fenra failed to load.'))
    })
  })
  // Whoever quits meanwhile closes this page as well, which is no failure.
  const closed = new Promise<void>(resolve => window.onClosed(resolve))
  try {
    await Promise.race([closed, window.load(`${shell.pages.origin}/engineCheck.html`), failure])
  } finally {
    window.destroy()
  }
}
