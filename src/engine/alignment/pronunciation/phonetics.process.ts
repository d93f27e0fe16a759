// eSpeak NG is under the GPL. Like ffmpeg it runs as a program of its own, which is asked in plain text.
// @ts-expect-error The package has no types.
import loadESpeak from '@echogarden/espeak-ng-emscripten'
import { answerQuestions } from '../../node/programs/Helpers'

export interface PhoneticsQuestion {
  readonly voice: string
  readonly words: readonly string[]
}

interface Speaker {
  set_voice(voice: string): void
  synthesize_ipa(text: string): { ipa: string }
}

const loading: Promise<{ eSpeakNGWorker: new () => Speaker }> = loadESpeak()
let speaker: Speaker | undefined

answerQuestions(async ({ voice, words }: PhoneticsQuestion) => {
  speaker ??= new (await loading).eSpeakNGWorker()
  speaker.set_voice(voice)
  // Word by word: in a sentence it joins some, and nothing tells which.
  return words.map(word => speaker!.synthesize_ipa(word).ipa)
})
