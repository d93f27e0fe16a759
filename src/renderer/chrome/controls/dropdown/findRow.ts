import { type DropdownOption, isHeader } from './DropdownListItem'

export interface TypedLetters {
  text: string
  /** Of the last letter's key event, in milliseconds. */
  time: number
}

/** Letters that follow each other faster belong to one word. */
const pauseBetweenWords = 1000

export function addLetter(before: TypedLetters, letter: string, time: number): TypedLetters {
  const isNewWord = time - before.time > pauseBetweenWords
  return { text: (isNewWord ? '' : before.text) + letter.toLowerCase(), time }
}

const canBeChosen = (option: DropdownOption) => !option.disabled && !isHeader(option)

/** The row that an arrow, Home or End leads to. */
export function findRowForKey(
  options: readonly DropdownOption[],
  activeId: string | undefined,
  key: string,
): DropdownOption | undefined {
  const rows = options.filter(canBeChosen)
  const index = rows.findIndex(({ id }) => id === activeId)
  if (key === 'ArrowDown') return rows[index + 1] ?? rows.at(-1)
  if (key === 'ArrowUp') return index < 0 ? rows.at(-1) : rows[Math.max(index - 1, 0)]
  if (key === 'Home') return rows[0]
  return key === 'End' ? rows.at(-1) : undefined
}

/** The row that begins with the letters. The same letter again and again goes through all that begin with it. */
export function findRowForLetters(
  options: readonly DropdownOption[],
  activeId: string | undefined,
  letters: string,
): DropdownOption | undefined {
  const rows = options.filter(canBeChosen)
  const isOneLetter = [...letters].every(letter => letters.startsWith(letter))
  const start = rows.findIndex(({ id }) => id === activeId) + (isOneLetter ? 1 : 0)
  const wanted = isOneLetter ? letters.slice(0, 1) : letters
  const inTurn = [...rows.slice(Math.max(start, 0)), ...rows.slice(0, Math.max(start, 0))]
  return inTurn.find(({ label }) => label.toLowerCase().startsWith(wanted))
}
