import { access } from 'node:fs/promises'
import { askDrive } from '../system/askDrive'

/** The drives of a Windows machine that hold something now. The path of one that doesn't answer can still be typed. */
export async function listDrives(reach: (path: string) => Promise<void> = access) {
  const drives = await Promise.all(
    Array.from('ABCDEFGHIJKLMNOPQRSTUVWXYZ', letter => {
      const drive = { name: `${letter}:`, path: `${letter}:\\` }
      return askDrive(drive.path, reach).then(
        () => drive,
        () => undefined,
      )
    }),
  )
  return drives.filter(drive => drive !== undefined)
}
