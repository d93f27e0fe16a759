import { statfs } from 'node:fs/promises'

/** In bytes. Fails where the disk tells neither, as many network shares do: that is no full disk. */
export async function getFreeDiskSpace(path: string): Promise<{ free: number; size: number }> {
  const { bavail, blocks, bsize } = await statfs(path)
  if (blocks === 0) throw new Error('The disk does not tell its size.')
  return { free: bavail * bsize, size: blocks * bsize }
}
