import { execFileSync } from 'node:child_process'
import { mkdirSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'

/**
 * A disk of its own in the folder, or null where this user may not mount one. It can be filled up and made read-only,
 * which also stops an administrator. Whoever mounts it ends it.
 */
export function mountSmallDisk(folder: string, megabytes: number) {
  mkdirSync(folder, { recursive: true })
  const mount = (options: string) =>
    execFileSync('mount', ['-t', 'tmpfs', '-o', options, 'tmpfs', folder], { stdio: 'ignore' })
  try {
    mount(`size=${megabytes}m`)
  } catch {
    return null
  }
  const filler = join(folder, 'filler')
  return {
    fill() {
      for (const size of [2 ** 16, 2 ** 12]) {
        try {
          while (true) writeFileSync(filler, Buffer.alloc(size), { flag: 'a' })
        } catch {}
      }
    },
    free: () => rmSync(filler, { force: true }),
    setReadOnly: (isReadOnly: boolean) => mount(`remount,${isReadOnly ? 'ro' : 'rw'}`),
    dispose: () => void execFileSync('umount', ['-l', folder]),
  }
}
