const MAX_WORDS = 1000

/** Lets requests overlap, in their order, without flooding the service with a long scene. */
export class WordWindow {
  private wordsInFlight = 0
  private readonly line: { words: number; start: () => void }[] = []

  async run<Value>(words: number, request: () => Promise<Value>): Promise<Value> {
    if (this.wordsInFlight > MAX_WORDS) await new Promise<void>(start => this.line.push({ words, start }))
    else this.wordsInFlight += words
    try {
      return await request()
    } finally {
      this.wordsInFlight -= words
      while (this.wordsInFlight < MAX_WORDS && this.line.length > 0) {
        const next = this.line.shift()!
        this.wordsInFlight += next.words
        next.start()
      }
    }
  }
}
