import { readFile } from 'node:fs/promises'

/** Marks the record with the version numbers in a Windows program file. */
const signature = Buffer.from([0xbd, 0x04, 0xef, 0xfe])

export async function getFileVersion(path: string): Promise<string | undefined> {
  const content = await readFile(path).catch(() => undefined)
  const start = content?.subarray(0, 2).toString() === 'MZ' ? content.indexOf(signature) : -1
  if (!content || start < 0 || start + 16 > content.length) return undefined
  const read = (offset: number) => content.readUInt16LE(start + offset)
  return [read(10), read(8), read(14), read(12)].join('.')
}
