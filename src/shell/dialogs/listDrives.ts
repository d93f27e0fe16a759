import { access } from 'node:fs/promises'
import { setTimeout } from 'node:timers/promises'

/** A drive on a network that is gone answers after a minute. Its path can still be typed. */
const longestWaitForDrive = 1000

/** The drives of a Windows machine that hold something now. */
export async function listDrives(reach: (path: string) => Promise<void> = access) {
  const patience = setTimeout(longestWaitForDrive, undefined, { ref: false })
  const drives = await Promise.all(
    Array.from('ABCDEFGHIJKLMNOPQRSTUVWXYZ', letter => {
      const drive = { name: `${letter}:`, path: `${letter}:\\` }
      return Promise.race([reach(drive.path).then(() => drive), patience]).catch(() => undefined)
    }),
  )
  return drives.filter(drive => drive !== undefined)
}
