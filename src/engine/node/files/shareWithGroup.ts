import { chown, stat } from 'node:fs/promises'
import { dirname } from 'node:path'

const PASSES_ON_ITS_GROUP = 0o2000

/**
 * In a folder that several people share, new files belong to its group. A copy or a second name keeps the group of its
 * source instead, and the others may not hear it.
 */
export async function shareWithGroup(file: string): Promise<void> {
  try {
    const { mode, gid } = await stat(dirname(file))
    if (mode & PASSES_ON_ITS_GROUP) await chown(file, (await stat(file)).uid, gid)
  } catch {
    // Only members of the group may do this. The file is whole all the same.
  }
}
