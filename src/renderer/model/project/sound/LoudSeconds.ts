import type { EditLength, EditTime } from '../../../../engine/times'
import { findFirstIndex } from '../../transcript/findFirstIndex'
import type { Transcript } from '../../transcript/Transcript'
import type { TranscriptItem } from '../../transcript/TranscriptItem'
import type { KelvistaModel } from '../engine/KelvistaModel'
import type { VolumeRange } from './VolumeModel'

/** The stretches of a pause that hold more than the room: music, a machine, or speech that nobody has recognised. */
interface Loudness {
  /** Clearly above the noise that is heard between the words beside it. */
  aboveNoise: readonly VolumeRange[]
  /** As loud as these words, too. */
  likeSpeech: readonly VolumeRange[]
}

/** Levels are the peaks of tenths of a second. */
const LEVELS_A_SECOND = 10
/** A second is loud although as many of its levels aren't: music and speech have gaps. */
const MOST_QUIET_LEVELS = 2
/** On each side. Somewhere among so many words and pauses, the room is heard alone. */
const NEIGHBOURS = 40
// Factors of levels. Speech is half as loud as its loudest syllables for most of a second.
const CLEARLY_ABOVE = 4
const AS_LOUD_AS = 0.5
/** Gated or muted speech has no noise at all between its words, but the pause may. */
const LEAST_NOISE = 0.01
const USUAL_SPEECH = 0.1

const nothing: Loudness = { aboveNoise: [], likeSpeech: [] }

interface LevelProject {
  readonly audioModel: KelvistaModel
  readonly editRate: number
  readonly transcript: Transcript
}

/** Listens to pauses of over a second. Keeps what it found until a pause's sound changes, wherever that moves. */
export class LoudSeconds {
  private readonly project: LevelProject
  private readonly kept = new Map<string, { length: EditLength; loudness: Loudness }>()
  /** Pauses that lie near each other have neighbours in common. */
  private readonly levels = new WeakMap<TranscriptItem, Float32Array>()

  constructor(project: LevelProject) {
    this.project = project
  }

  /** Sound that isn't decoded yet counts as quiet. */
  find(pause: TranscriptItem): Loudness {
    if (!isLong(pause)) return nothing
    const { id, start, end } = pause
    const length = end.editTime - start.editTime
    const kept = this.kept.get(id)
    if (kept?.length === length) return movedBy(kept.loudness, start.editTime)
    const loudness = this.listen(pause)
    if (!loudness) return nothing
    this.kept.set(id, { length, loudness })
    return movedBy(loudness, start.editTime)
  }

  /** Nothing while the sound around is being decoded. */
  private listen(pause: TranscriptItem): Loudness | undefined {
    const { items } = this.project.transcript
    const index = findFirstIndex(items, item => item.start.editTime >= pause.start.editTime)
    const around = items.slice(Math.max(0, index - NEIGHBOURS), index + 1 + NEIGHBOURS)
    const { csProject } = this.project.audioModel
    if (!csProject.isMediaReady(around[0].start.editTime, around[around.length - 1].end.editTime)) return

    const spoken: number[] = []
    let quietest = Infinity
    for (const item of around) {
      const isSpoken = item.isTextWord && item.isTranscribed && !item.scriptOnly
      for (const level of this.getLevels(item)) {
        if (level === 0) continue
        if (isSpoken) spoken.push(level)
        quietest = Math.min(quietest, level)
      }
    }
    const speech = spoken.sort((one, other) => one - other)[spoken.length >> 1] ?? USUAL_SPEECH
    const noise = Math.max(Math.min(quietest, speech), speech * LEAST_NOISE)
    const levels = this.getLevels(pause)
    const unitsPerLevel = this.project.editRate / LEVELS_A_SECOND
    const findAbove = (level: number) =>
      findLoudStretches(levels, level).map(({ start, end }) => ({
        start: start * unitsPerLevel,
        // What is left behind the last level belongs to it.
        end: end === levels.length ? pause.end.editTime - pause.start.editTime : end * unitsPerLevel,
      }))
    return {
      aboveNoise: findAbove(noise * CLEARLY_ABOVE),
      likeSpeech: findAbove(Math.max(noise * CLEARLY_ABOVE, speech * AS_LOUD_AS)),
    }
  }

  private getLevels(item: TranscriptItem): Float32Array {
    const levels = this.levels.get(item) ?? this.readLevels(item)
    this.levels.set(item, levels)
    return levels
  }

  private readLevels({ start, end }: TranscriptItem): Float32Array {
    const { audioModel } = this.project
    const span = Math.round(audioModel.sampleRate / LEVELS_A_SECOND)
    const first = audioModel.sampleIndex(start.userTime)
    const count = audioModel.sampleIndex(end.userTime) - first
    return count < span
      ? audioModel.getPeaks(1, first, count, count)
      : audioModel.getPeaks(Math.floor(count / span), first, span, span)
  }
}

const isLong = (pause: TranscriptItem) => pause.lengthInSeconds > 1

const movedBy = ({ aboveNoise, likeSpeech }: Loudness, time: EditTime): Loudness => {
  const move = ({ start, end }: VolumeRange) => ({ start: start + time, end: end + time })
  return { aboveNoise: aboveNoise.map(move), likeSpeech: likeSpeech.map(move) }
}

/** Joins all seconds that are loud. As indices, the end not included. */
function findLoudStretches(levels: ArrayLike<number>, threshold: number): VolumeRange[] {
  const stretches: VolumeRange[] = []
  let quiet = 0
  for (let end = 1; end <= levels.length; end++) {
    if (levels[end - 1] <= threshold) quiet++
    const start = end - LEVELS_A_SECOND
    if (start > 0 && levels[start - 1] <= threshold) quiet--
    if (start < 0 || quiet > MOST_QUIET_LEVELS) continue
    const last = stretches.at(-1)
    if (last && start <= last.end) last.end = end
    else stretches.push({ start, end })
  }
  return stretches
}
