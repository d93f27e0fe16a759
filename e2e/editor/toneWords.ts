// Speech in which every word is a tone of its own, so that a test can tell from any sound which words it holds.
import { WaveWriter } from '../../src/renderer/model/project/sound/waveFile'
import type { VerboloProject } from '../../src/renderer/model/project/VerboloProject'
import { speech } from '../../src/renderer/model/transcript/testing/speech'
import { spoken } from './saveProject'

export const sampleRate = 48_000
export const samplesPerWord = sampleRate / 2

const pitchDistance = 401
/** Of a hundredth of a second. */
const windowLength = sampleRate / 100

export class ToneWords {
  private readonly vocabulary: string[]

  constructor(...texts: string[]) {
    this.vocabulary = texts.join(' ').split(' ')
  }

  soundOf(text: string): Float32Array {
    const pitches = text.split(' ').map(word => (this.vocabulary.indexOf(word) + 1) * pitchDistance)
    return Float32Array.from({ length: pitches.length * samplesPerWord }, (_, index) => {
      const pitch = pitches[Math.floor(index / samplesPerWord)]
      return Math.sin((2 * Math.PI * pitch * (index % samplesPerWord)) / sampleRate) / 2
    })
  }

  /** Adds the text as a scene at the project's end. */
  async record(project: VerboloProject, text: string): Promise<void> {
    const file = await project.generateFilePath('.wav')
    const writer = new WaveWriter(file, sampleRate)
    await writer.start()
    await writer.writeSamples(this.soundOf(text))
    await writer.finish()
    project.audioEdits.rippleInsert(project.durationEditTime, file, {
      insertAction: 'addSectionWithEmptyData',
      transcriptItems: speech(spoken(text, samplesPerWord / sampleRate)),
    })
  }

  /** The words whose tone sounds for three windows in a row. Gaps, which a busy machine leaves, split no word. */
  recognize(samples: readonly number[], rate: number): string {
    const heard: string[] = []
    const recent: (string | undefined)[] = []
    for (let start = 0; start + windowLength <= samples.length; start += windowLength) {
      recent.push(this.findWord(samples.slice(start, start + windowLength), rate))
      const [word, ...others] = recent.slice(-3)
      if (word && others.length === 2 && others.every(other => other === word) && word !== heard.at(-1))
        heard.push(word)
    }
    return heard.join(' ')
  }

  private findWord(samples: readonly number[], rate: number): string | undefined {
    if (samples.some((sample, index) => sample === 0 && samples[index + 1] === 0)) return undefined
    const crossings = samples.filter(
      (sample, index) => index > 0 && sample < 0 !== samples[index - 1] < 0,
    ).length
    const pitch = (crossings / 2 / samples.length) * rate
    return this.vocabulary[Math.round(pitch / pitchDistance) - 1]
  }
}
