// Finds what can be heard in a pause from its levels, the peaks of tenths of a second. Places are indices of levels.
import { findPartsBetween, joinRanges } from './ranges'
import type { VolumeRange } from './VolumeModel'

export const LEVELS_A_SECOND = 10
/** A second is loud although as many of its levels aren't: music and speech have gaps. */
const MOST_QUIET_LEVELS = 2
const SHORTEST_BURST = 2
/** On either side of a burst: words begin and end with quiet sounds. */
const LEVELS_AROUND_BURST = 2
// Hiss keeps its level. Music may do so too, but then it isn't as quiet, or not for so long.
/** Most of hiss is no further from its middle level than by this factor. */
const STEADY = 1.4
const MOST = 0.85
/** Of what counts as loud. */
const LOUDEST_HISS = 0.7
/** Of the length of what is loud beside it. */
const SHORTEST_HISS = 1 / 3

type Levels = Float32Array

/** Of the two levels, the first is clearly above the room's noise, and the second as loud as speech. */
export function findLoudParts(levels: Levels, clear: number, loud: number) {
  const aboveNoise = findLoudSeconds(levels, clear)
  const music = findMusic(levels, aboveNoise, loud)
  const isMusic = (burst: VolumeRange) =>
    music.some(({ start, end }) => start <= burst.start && burst.end <= end)
  return { aboveNoise, music, bursts: findBursts(levels, loud).filter(burst => !isMusic(burst)) }
}

/**
 * Where a second is as loud as speech, with the quieter sound around it: the soft bars of music, and its end. Hiss
 * doesn't belong to it, or one cough would keep the hiss of a whole pause.
 */
function findMusic(levels: Levels, aboveNoise: readonly VolumeRange[], loud: number): VolumeRange[] {
  const loudSeconds = findLoudSeconds(levels, loud)
  return aboveNoise.flatMap(piece => {
    const loudest = loudSeconds.filter(({ start, end }) => piece.start <= start && end <= piece.end)
    if (loudest.length === 0) return []
    const shortestHiss = SHORTEST_HISS * loudest.reduce((sum, { start, end }) => sum + end - start, 0)
    const hiss = findPartsBetween(piece, loudest).filter(
      ({ start, end }) =>
        end - start >= shortestHiss && isHiss(levels.subarray(start, end), LOUDEST_HISS * loud),
    )
    return findPartsBetween(piece, hiss)
  })
}

/** What is as loud as speech, however short: words or coughs. Words that follow each other are one. */
const findBursts = (levels: Levels, loud: number) =>
  joinRanges(
    findLoudStretches(levels, loud, SHORTEST_BURST, 0).map(({ start, end }) => ({
      start: Math.max(0, start - LEVELS_AROUND_BURST),
      end: Math.min(levels.length, end + LEVELS_AROUND_BURST),
    })),
  )

function isHiss(levels: Levels, loudest: number): boolean {
  if (levels.length < LEVELS_A_SECOND) return false
  const middle = levels.toSorted()[levels.length >> 1]
  const steady = levels.filter(level => level > middle / STEADY && level < middle * STEADY)
  return middle < loudest && steady.length >= MOST * levels.length
}

/** Joins all seconds that are above the level. */
const findLoudSeconds = (levels: Levels, threshold: number) =>
  findLoudStretches(levels, threshold, LEVELS_A_SECOND, MOST_QUIET_LEVELS)

/** Joins all windows of the length that have at most so many quiet levels. */
function findLoudStretches(levels: Levels, threshold: number, length: number, mostQuiet: number) {
  const stretches: VolumeRange[] = []
  let quiet = 0
  for (let end = 1; end <= levels.length; end++) {
    if (levels[end - 1] <= threshold) quiet++
    const start = end - length
    if (start > 0 && levels[start - 1] <= threshold) quiet--
    if (start < 0 || quiet > mostQuiet) continue
    const last = stretches.at(-1)
    if (last && start <= last.end) last.end = end
    else stretches.push({ start, end })
  }
  return stretches
}
