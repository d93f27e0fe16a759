/** A trace of noise, without which sound that lacks highs would leave the equations without a single solution. */
const STEADYING = 1e-7

/**
 * Replaces the samples at the places, which are in order, by those that go on best with the resonances of the sound
 * around them (Janssen's interpolation). Each round comes closer, because it finds the resonances in better sound.
 */
export function restoreSamples(samples: Float64Array, places: readonly number[], order: number): void {
  const weights = correlate(findPredictor(samples, order), order)
  for (const place of places) samples[place] = 0
  const values = Float64Array.from(places, place => {
    let sum = 0
    const last = Math.min(samples.length - 1, place + order)
    for (let index = Math.max(0, place - order); index <= last; index++) {
      sum -= weights[Math.abs(index - place)] * samples[index]
    }
    return sum
  })
  solve(weights, places, values)
  for (const [index, place] of places.entries()) samples[place] = values[index]
}

/** The filter that leaves the least of the sound, by Levinson's recursion. */
function findPredictor(samples: Float64Array, order: number): Float64Array {
  const tapered = new Float64Array(samples.length)
  for (let index = 0; index < samples.length; index++) {
    const fromMiddle = (2 * index + 1) / samples.length - 1
    tapered[index] = samples[index] * (1 - fromMiddle * fromMiddle) ** 2
  }
  const correlation = correlate(tapered, order)
  const predictor = new Float64Array(order + 1)
  predictor[0] = 1
  let error = correlation[0] * (1 + STEADYING)
  for (let length = 1; length <= order; length++) {
    let sum = 0
    for (let lag = 0; lag < length; lag++) sum += predictor[lag] * correlation[length - lag]
    const reflection = -sum / error
    for (let low = 0, high = length; low <= high; low++, high--) {
      const kept = predictor[low]
      predictor[low] += reflection * predictor[high]
      if (low < high) predictor[high] += reflection * kept
    }
    error *= 1 - reflection * reflection
  }
  return predictor
}

function correlate(samples: Float64Array, lastLag: number): Float64Array {
  const sums = new Float64Array(lastLag + 1)
  for (let lag = 0; lag <= lastLag; lag++) {
    let sum = 0
    for (let index = lag; index < samples.length; index++) sum += samples[index] * samples[index - lag]
    sums[lag] = sum
  }
  return sums
}

/** Cholesky's method, in place of `values`. Only places within reach of each other are linked, which keeps it quick. */
function solve(weights: Float64Array, places: readonly number[], values: Float64Array): void {
  const reach = weights.length - 1
  // The factor of a row and a column lies at `(row + 1) * reach + column`.
  const factors = new Float64Array(places.length * weights.length)
  const firstLinked = new Int32Array(places.length)
  for (let row = 0, first = 0; row < places.length; row++) {
    while (places[row] - places[first] > reach) first++
    firstLinked[row] = first
    const rowAt = (row + 1) * reach
    for (let column = first; column <= row; column++) {
      const columnAt = (column + 1) * reach
      let sum = weights[places[row] - places[column]]
      for (let inner = first; inner < column; inner++)
        sum -= factors[rowAt + inner] * factors[columnAt + inner]
      factors[rowAt + column] = column < row ? sum / factors[columnAt + column] : Math.sqrt(sum)
    }
    for (let column = first; column < row; column++) values[row] -= factors[rowAt + column] * values[column]
    values[row] /= factors[rowAt + row]
  }
  for (let row = places.length - 1; row >= 0; row--) {
    const rowAt = (row + 1) * reach
    values[row] /= factors[rowAt + row]
    for (let column = firstLinked[row]; column < row; column++) {
      values[column] -= factors[rowAt + column] * values[row]
    }
  }
}
