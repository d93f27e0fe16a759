import { actionCatalog } from './actionCatalog'
import { findCommand, splitArgument } from './parseArguments'

/** For an option that nearly spells an action: what to tell its user. */
export function explainMisspelledAction(args: readonly string[]): string | undefined {
  for (const argument of args) {
    if (!argument.startsWith('-') || findCommand(argument)) continue
    const { name } = splitArgument(argument)
    const word = simplify(name)
    const meant = actionCatalog.find(({ id }) => countSlips(word, id) <= (id.length < 8 ? 1 : 2))
    if (meant) return `${name} is no action. Did you mean ${meant.cli}?`
  }
  return undefined
}

const simplify = (name: string) => name.toLowerCase().replace(/^-+/, '').replaceAll('_', '-')

/** How many letters were left out, added, mistaken or swapped with the next one. */
function countSlips(typed: string, meant: string): number {
  const rows = [Array.from({ length: meant.length + 1 }, (_, column) => column)]
  for (let row = 1; row <= typed.length; row++) {
    rows.push([row])
    for (let column = 1; column <= meant.length; column++) {
      const isSame = typed[row - 1] === meant[column - 1]
      const isSwapped = typed[row - 2] === meant[column - 1] && typed[row - 1] === meant[column - 2]
      rows[row][column] = Math.min(
        rows[row - 1][column] + 1,
        rows[row][column - 1] + 1,
        rows[row - 1][column - 1] + (isSame ? 0 : 1),
        row > 1 && column > 1 && isSwapped ? rows[row - 2][column - 2] + 1 : Infinity,
      )
    }
  }
  return rows[typed.length][meant.length]
}
