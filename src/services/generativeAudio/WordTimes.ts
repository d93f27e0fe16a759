import type { TtsStreamRecord } from '../../protocols/generativeAudio'
import type { Speech } from './synthesizers/Synthesizer'

/** A sign that stands alone isn't heard, but needs a moment of its own to be selected. */
const weigh = (word: string) => word.match(/[\p{L}\p{N}]/gu)?.length ?? 0.25

/** Gathers what the synthesiser knows of the passages' times, and gives every word one. */
export class WordTimes {
  private readonly starts: (number | undefined)[] = []
  private soundLength = 0
  private speechEnd = 0

  add(wordCount: number, speech: Speech | undefined): void {
    for (let index = 0; index < wordCount; index++) {
      const start = speech?.wordStarts[index]
      this.starts.push(start === undefined ? undefined : this.soundLength + start)
    }
    if (!speech) return
    this.speechEnd = this.soundLength + speech.end
    this.soundLength += speech.samples.length / speech.sampleRate
  }

  /** Each word lasts until the next. Those without a start share the time of the word before, by their lengths. */
  align(words: readonly string[], delay: number): TtsStreamRecord['alignment'] {
    if (this.soundLength === 0) return undefined
    const edges: number[] = []
    let known = { index: 0, time: this.starts[0] ?? 0 }
    for (let index = 1; index <= words.length; index++) {
      const isEnd = index === words.length
      const time = isEnd ? this.speechEnd : this.starts[index]
      if (time === undefined || (!isEnd && (time <= known.time || time >= this.speechEnd))) continue
      const weights = words.slice(known.index, index).map(weigh)
      const secondsPerWeight = (time - known.time) / weights.reduce((sum, weight) => sum + weight)
      let edge = known.time
      for (const weight of weights) {
        edges.push(edge)
        edge += weight * secondsPerWeight
      }
      known = { index, time }
    }
    const times = [...edges, this.speechEnd].map(time => time + delay)
    return { words: [...words], wordStartTimes: times.slice(0, -1), wordEndTimes: times.slice(1) }
  }
}
