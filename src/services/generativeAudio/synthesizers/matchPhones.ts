/**
 * For each word, the index of its first phone among those that were spoken. A word sounds a little different in a
 * sentence than alone ("the", "Dr.", "1999"), so the two rows are matched with the fewest changes.
 */
export function matchPhones(
  spoken: readonly string[],
  words: readonly (readonly string[])[],
): (number | undefined)[] {
  const expected = words.flatMap((phones, word) => phones.map(name => ({ name, word })))
  const costs = Array.from({ length: spoken.length + 1 }, (_, row) =>
    Uint32Array.from({ length: expected.length + 1 }, (_, column) => row + column),
  )
  const costOfPairing = (row: number, column: number) =>
    costs[row - 1][column - 1] + (spoken[row - 1] === expected[column - 1].name ? 0 : 1)
  for (let row = 1; row <= spoken.length; row++) {
    for (let column = 1; column <= expected.length; column++) {
      const costOfSkipping = Math.min(costs[row - 1][column], costs[row][column - 1]) + 1
      costs[row][column] = Math.min(costOfPairing(row, column), costOfSkipping)
    }
  }

  const firstPhones: (number | undefined)[] = words.map(() => undefined)
  for (let row = spoken.length, column = expected.length; row > 0 && column > 0; ) {
    if (costs[row][column] === costOfPairing(row, column)) firstPhones[expected[--column].word] = --row
    else if (costs[row][column] === costs[row - 1][column] + 1) row--
    else column--
  }
  return firstPhones
}
