import { readFile, stat } from 'node:fs/promises'
import type { AlignedWord } from '../../../engine/Fenra'
import type { TextGrid } from '../../../protocols/captionService'
import { Refusal } from '../../frame/Refusal'

/** Weeks of speech. It is read on the thread that answers requests. */
const MOST_BYTES = 20_000_000

/** The segments to align. */
export async function readTextGrid(path: string): Promise<AlignedWord[]> {
  try {
    if ((await stat(path)).size > MOST_BYTES) throw new Error('Too large')
    const grid: TextGrid = JSON.parse(await readFile(path, 'utf8'))
    return grid.tiers.onlyTier.entries.map(([start, end, text]) => {
      if (![start, end].every(Number.isFinite) || typeof text !== 'string') throw new Error('No segment')
      return { start, end, text }
    })
  } catch {
    throw new Refusal(400, "The text to align can't be read.")
  }
}
