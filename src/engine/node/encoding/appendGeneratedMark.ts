import { appendFile } from 'node:fs/promises'
import { generatedMediaPacket } from '../../export/digitalSourceType'

const METADATA_BOX = Buffer.from('be7acfcb97a942e89c71999491e3afac', 'hex')

/** Has a finished MP4 or M4A file say that it was made by AI. The encoder can't write this box itself. */
export async function appendGeneratedMark(file: string): Promise<void> {
  const packet = Buffer.from(generatedMediaPacket)
  const head = Buffer.alloc(8)
  head.writeUInt32BE(head.length + METADATA_BOX.length + packet.length)
  head.write('uuid', 4, 'latin1')
  await appendFile(file, Buffer.concat([head, METADATA_BOX, packet]))
}
