import { readFile } from 'node:fs/promises'
import type { Pronunciation } from '../search/phoneGraph'

/**
 * The CMU dictionary. Its lines read "read R EH D" and "read(2) R IY D". It is searched as the text that it is: making
 * a map of its 135,000 lines would hold up the thread for longer than all look-ups of an hour of speech.
 */
export class Dictionary {
  private readonly text: string
  /** By first letter: from the first line that begins with it to the last. */
  private readonly sections = new Map<string, string>()

  static async read(path: string): Promise<Dictionary> {
    return new Dictionary(await readFile(path, 'latin1'))
  }

  private constructor(text: string) {
    this.text = `\n${text}\n`
  }

  /** `word` is in lower case. */
  lookUp(word: string): Pronunciation[] {
    const section = this.sectionOf(word[0])
    const found: Pronunciation[] = []
    for (let start = section.indexOf(`\n${word} `); start >= 0; ) {
      const line = section.slice(start + 1, section.indexOf('\n', start + 1))
      found.push(line.split('#')[0].trim().split(/ +/).slice(1))
      start = section.indexOf(`\n${word}(${found.length + 1}) `)
    }
    return found
  }

  private sectionOf(letter: string): string {
    const { text, sections } = this
    if (!sections.has(letter)) {
      const first = text.indexOf(`\n${letter}`)
      const end = text.indexOf('\n', text.lastIndexOf(`\n${letter}`) + 1)
      sections.set(letter, first < 0 ? '' : text.slice(first, end + 1))
    }
    return sections.get(letter)!
  }
}
