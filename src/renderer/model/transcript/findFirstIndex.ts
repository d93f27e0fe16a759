/** The index of the first element that passes, else the length. Halves the list: all after a passing one must pass. */
export function findFirstIndex<Element>(
  list: readonly Element[],
  passes: (element: Element) => boolean,
  from = 0,
): number {
  let low = from
  let high = list.length
  while (low < high) {
    const middle = (low + high) >> 1
    if (passes(list[middle])) high = middle
    else low = middle + 1
  }
  return low
}
