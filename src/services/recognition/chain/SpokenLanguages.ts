/** In seconds. A few words are easily taken for another language. */
const ENOUGH_SPEECH = 5
/** Of all speech. The rest may be quotes, or names. */
const SHARE = 0.7

/** What a recogniser takes the speech for, which may not be the language that it was told. */
export class SpokenLanguages {
  private readonly seconds = new Map<string, number>()

  add(language: string, seconds: number): void {
    this.seconds.set(language, (this.seconds.get(language) ?? 0) + seconds)
  }

  /** Nothing where the expected language was heard, or no other one for most of the time. */
  findOtherThan(expected: string): string | undefined {
    const all = [...this.seconds.values()].reduce((sum, seconds) => sum + seconds, 0)
    const [most] =
      [...this.seconds].find(([, seconds]) => seconds >= Math.max(ENOUGH_SPEECH, SHARE * all)) ?? []
    return most === expected ? undefined : most
  }
}
