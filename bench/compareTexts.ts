/** One step from the right text to the heard one. A wrong word has both. */
export interface Step {
  /** Its place among the words of either text. */
  readonly right?: number
  readonly heard?: number
  readonly isWrong: boolean
}

export const wordsOf = (text: string) =>
  text
    .toLowerCase()
    .replaceAll('’', "'")
    .match(/[\p{L}\p{N}']+/gu) ?? []

/** With as few missing, added and different words as possible. */
export function compareTexts(right: readonly string[], heard: readonly string[]): Step[] {
  const width = heard.length + 1
  const counts = new Uint16Array((right.length + 1) * width)
  for (let j = 1; j < width; j++) counts[j] = j
  for (let i = 1; i <= right.length; i++) {
    counts[i * width] = i
    for (let j = 1; j < width; j++) {
      const place = i * width + j
      const changed = counts[place - width - 1] + Number(right[i - 1] !== heard[j - 1])
      counts[place] = Math.min(changed, counts[place - width] + 1, counts[place - 1] + 1)
    }
  }

  const steps: Step[] = []
  let [i, j] = [right.length, heard.length]
  while (i || j) {
    const count = counts[i * width + j]
    const isWrong = right[i - 1] !== heard[j - 1]
    if (i && j && count === counts[(i - 1) * width + j - 1] + Number(isWrong))
      steps.push({ right: --i, heard: --j, isWrong })
    else if (i && count === counts[(i - 1) * width + j] + 1) steps.push({ right: --i, isWrong: true })
    else steps.push({ heard: --j, isWrong: true })
  }
  return steps.reverse()
}

/** The words that are missing, added or different, in percent of the right ones. */
export function shareOfWrongWords(texts: readonly { right: string; heard: string }[]): number {
  let [wrong, all] = [0, 0]
  for (const { right, heard } of texts) {
    const rightWords = wordsOf(right)
    wrong += compareTexts(rightWords, wordsOf(heard)).filter(step => step.isWrong).length
    all += rightWords.length
  }
  return (100 * wrong) / all
}
