/** One value for the resting, the pointed-at and the pressed control. */
export interface StateTriple<Value = string> {
  readonly base: Value
  readonly hover: Value
  readonly active: Value
}

/** One shadow layer; lengths in pixels. */
export function layer(x: number, y: number, blur: number, spread: number, color: string): string {
  const lengths = [x, y, blur, spread].map(length => (length === 0 ? '0' : `${length}px`))
  return `${lengths.join(' ')} ${color}`
}

/** The same layer drawn inside the edge. */
export function inset(...values: Parameters<typeof layer>): string {
  return `${layer(...values)} inset`
}

export function shadowList(...layers: string[]): string {
  return layers.join(', ')
}
