// Nothing in a sentence that a voice has spoken tells so but the name of its file.

export const generatedSpeechPrefix = 'text-to-speech-'

/** The path may come from another system. */
export const isNamedLike = (path: string, beginning: string) =>
  !!path.split(/[\\/]/).at(-1)?.startsWith(beginning)
