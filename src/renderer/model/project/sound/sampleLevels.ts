/** The largest absolute value. NaN, which a meter can deliver, doesn't count. */
export function getPeak(values: ArrayLike<number>, start = 0, count = values.length - start): number {
  const end = Math.min(start + count, values.length)
  let peak = 0
  for (let index = start; index < end; index++) {
    const value = Math.abs(values[index])
    if (value > peak) peak = value
  }
  return peak
}

/** The root of the mean: the level of mean squares. NaN doesn't count. */
export function rootMeanSum(values: ArrayLike<number>, defaultValue = 0): number {
  let sum = 0
  let count = 0
  for (let index = 0; index < values.length; index++) {
    if (Number.isNaN(values[index])) continue
    sum += values[index]
    count++
  }
  return count > 0 ? Math.sqrt(sum / count) : defaultValue
}
