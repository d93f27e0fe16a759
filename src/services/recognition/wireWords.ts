import type { AlignedWord } from '../../engine/Fenra'
import type { JobWord } from '../../protocols/captionService'
import type { ListenChannel, LiveResults } from '../../protocols/listen'

const bare = (text: string) => text.toLowerCase().replace(/^\p{P}+(?=.)|(?<=.)\p{P}+$/gu, '')

export const asJobWord = ({ text, start, end }: AlignedWord): JobWord => ({
  text: bare(text),
  punctuated_text: text,
  start,
  end,
})

export const asChannel = (words: readonly AlignedWord[]): ListenChannel => ({
  alternatives: [
    { words: words.map(({ text, start, end }) => ({ word: bare(text), punctuated_word: text, start, end })) },
  ],
})

export const asLiveResults = (words: readonly AlignedWord[], isFinal: boolean): LiveResults => ({
  type: 'Results',
  channel: asChannel(words),
  is_final: isFinal,
})
