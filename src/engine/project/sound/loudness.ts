import type { SoundReader } from './SoundReader'

/** Speech at this level, in dB below full scale, sounds as loud as on most podcasts. */
const USUAL_TARGET = -19
const HIGHEST_PEAK = 0.89
/** More would only lift the noise of the room. */
const HIGHEST_GAIN = 16
const BLOCK_SECONDS = 0.4
const SILENT_BLOCK = 10 ** (-70 / 10)
/** Pauses don't count: blocks this much quieter than the average are left out of it. */
const PAUSE_SHARE = 0.1
/** A project that is closed is measured no further than this. */
const BLOCKS_AT_A_TIME = 150

/** The gain that brings sound to a level without letting its peaks clip. Ends with the project. */
export async function measureGain(
  reader: SoundReader,
  { first, end }: { first: number; end: number },
  sampleRate: number,
  target: number,
): Promise<number> {
  const blockLength = Math.round(sampleRate * BLOCK_SECONDS)
  const step = BLOCKS_AT_A_TIME * blockLength
  const powers: number[] = []
  let peak = 0
  for (let position = first; position < end && !reader.isClosed; position += step) {
    const levels = await reader.measureLevels({
      first: position,
      end: Math.min(end, position + step),
      blockLength,
    })
    powers.push(...levels.powers)
    peak = Math.max(peak, levels.peak)
  }
  return findGain(powers, peak, target)
}

/** 1 for silence. `target` is in dB; 0 stands for the usual one. */
function findGain(powers: readonly number[], peak: number, target: number): number {
  const heard = powers.filter(power => power > SILENT_BLOCK)
  const pause = average(heard) * PAUSE_SHARE
  const power = average(heard.filter(block => block > pause))
  if (power === 0) return 1
  const wanted = 10 ** ((target || USUAL_TARGET) / 20)
  return Math.min(wanted / Math.sqrt(power), HIGHEST_PEAK / peak, HIGHEST_GAIN)
}

function average(values: readonly number[]): number {
  return values.length === 0 ? 0 : values.reduce((sum, value) => sum + value, 0) / values.length
}
