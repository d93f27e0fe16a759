declare module '@echogarden/espeak-ng-emscripten' {
  export interface SpeechEvent {
    readonly type: string
    /** In code points, from 1. */
    readonly text_position: number
    /** In milliseconds. */
    readonly audio_position: number
    /** Of a phoneme: how it is written. */
    readonly id: string
  }

  type Take = (samples: Int16Array | undefined, events: SpeechEvent[]) => void

  export interface ESpeak {
    /** Gives 0 for a voice that it has. For another, the voice before silently stays. */
    set_voice(voice: string): number
    set_rate(wordsPerMinute: number): void
    set_pitch(from0To99: number): void
    get_samplerate(): number
    synthesize(text: string, take: Take): void
    synthesize_ipa(text: string): { ipa: string }
    synthesize_and_get_phonemes(text: string, take: Take): void
  }

  export default function load(): Promise<{ eSpeakNGWorker: new () => ESpeak }>
}
