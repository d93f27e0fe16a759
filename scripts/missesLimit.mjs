const numbersOf = text => (text.match(/-?\d+(\.\d+)?/g) ?? []).map(Number)

/**
 * Whether a measured figure misses its limit, both as they are printed. The figure's first number counts, and "7 of 8"
 * is a share in percent. A limit is a most, or reads "at least 5" or "0.5 to 2"; "16 / 33 ms" limits two numbers.
 */
export function missesLimit(figure, limit) {
  const [values, bounds] = [numbersOf(figure), numbersOf(limit)]
  if (/^\d+ of \d+/.test(figure) && limit.endsWith('%')) values[0] *= 100 / values[1]
  // Asked the other way round, a figure that is no number would pass.
  if (limit.startsWith('at least')) return !(values[0] >= bounds[0])
  if (/\d to \d/.test(limit)) return !(values[0] >= bounds[0] && values[0] <= bounds[1])
  return !bounds.every((bound, index) => values[index] <= bound)
}
