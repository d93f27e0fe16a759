/** `word` with an "s" when there is more than one; none counts as singular. */
export const pluralize = (word: string, count: number) => (count > 1 ? `${word}s` : word)
