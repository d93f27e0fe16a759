import { readFile } from 'node:fs/promises'
import type { Pronunciation } from '../search/phoneGraph'

/** The CMU dictionary. Its lines read "read R EH D" and "read(2) R IY D". */
export class Dictionary {
  /** Most words are never asked for, so their phones stay one text. */
  private readonly entries = new Map<string, string>()

  static async read(path: string): Promise<Dictionary> {
    return new Dictionary(await readFile(path, 'utf8'))
  }

  private constructor(text: string) {
    for (const [, word, phones] of text.matchAll(/^(\S+) +([A-Z ]*[A-Z])/gm)) this.entries.set(word, phones)
  }

  /** `word` is in lower case. */
  lookUp(word: string): Pronunciation[] {
    const found: Pronunciation[] = []
    for (
      let phones = this.entries.get(word);
      phones;
      phones = this.entries.get(`${word}(${found.length + 1})`)
    ) {
      found.push(phones.split(/ +/))
    }
    return found
  }
}
