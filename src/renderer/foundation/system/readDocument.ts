import { readFile } from 'node:fs/promises'
import { convertRichText, isRichText } from './richText'

/** Reads what a text editor or a word processor has saved, in whatever encoding, as plain text. Needs Node.js. */
export async function readDocument(path: string): Promise<string> {
  const bytes = await readFile(path)
  return isRichText(bytes) ? convertRichText(bytes) : decodeText(bytes)
}

function decodeText(bytes: Uint8Array): string {
  if (bytes[0] === 0xff && bytes[1] === 0xfe) return new TextDecoder('utf-16le').decode(bytes)
  if (bytes[0] === 0xfe && bytes[1] === 0xff) return new TextDecoder('utf-16be').decode(bytes)
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes)
  } catch {
    // In other encodings than the one of older Windows programs, letters hardly ever make valid UTF-8 either.
    return new TextDecoder('windows-1252').decode(bytes)
  }
}
