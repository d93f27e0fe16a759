import { type Pose, WIDEST_MOUTH } from '../drawing/drawCharacter'

export const FRAMES_PER_SECOND = 25

/** Decibels below the speaker's loud syllables at which the mouth opens, and opens further. */
const OPENINGS = [-22, -11, -5, -1]
/** Anything quieter is the noise of a room, even where there is nothing else. In decibels of full scale. */
const QUIETEST_SPEECH = -56

/** Frames from one blink to the next. Uneven, because a steady beat looks like a machine. */
const BLINK_GAPS = [62, 97, 78, 118, 70]
const FRAMES_PER_BLINK = 3

/** One for each frame, until all of the sound is covered. A quiet speaker opens the mouth as far as a loud one. */
export function choosePoses(samples: Int16Array, sampleRate: number): Pose[] {
  const levels = measureLevels(samples, sampleRate / FRAMES_PER_SECOND)
  const spoken = levels.filter(level => level > QUIETEST_SPEECH).sort((one, other) => one - other)
  const loud = spoken[Math.floor(spoken.length * 0.9)]
  const blinking = findBlinks(levels.length)
  let mouth = 0
  return levels.map((level, frame) => {
    const wanted = level > QUIETEST_SPEECH ? OPENINGS.filter(opening => level > loud + opening).length : 0
    // From wide open to shut in one frame would flicker.
    mouth = Math.max(wanted, mouth - WIDEST_MOUTH / 2)
    return { mouth, blinks: blinking.has(frame) }
  })
}

function measureLevels(samples: Int16Array, samplesPerFrame: number): number[] {
  return Array.from({ length: Math.ceil(samples.length / samplesPerFrame) }, (_, frame) => {
    const part = samples.subarray(frame * samplesPerFrame, (frame + 1) * samplesPerFrame)
    const energy = part.reduce((sum, sample) => sum + sample * sample, 0)
    return 10 * Math.log10(energy / samplesPerFrame / 2 ** 30)
  })
}

function findBlinks(frameCount: number): Set<number> {
  const frames = new Set<number>()
  // The scene's thumbnail shows its middle.
  const isNearMiddle = (frame: number) => Math.abs(frame - frameCount / 2) <= 2 * FRAMES_PER_BLINK
  let start = BLINK_GAPS[0]
  for (let blink = 1; start + FRAMES_PER_BLINK < frameCount; blink++) {
    if (!isNearMiddle(start)) for (let frame = 0; frame < FRAMES_PER_BLINK; frame++) frames.add(start + frame)
    start += BLINK_GAPS[blink % BLINK_GAPS.length]
  }
  return frames
}
