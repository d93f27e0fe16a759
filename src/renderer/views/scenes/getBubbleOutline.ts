const radius = 12

/** A scene's speech bubble as an SVG path. Its tail reaches out to the left of 0, towards the create button. */
export function getBubbleOutline(width: number, height: number): string {
  const corner = (x: number, y: number) => `A${radius} ${radius} 0 0 1 ${x} ${y}`
  return [
    `M-16 39 0 26V${radius}${corner(radius, 0)}`,
    `H${width - radius}${corner(width, radius)}`,
    `V${height - radius}${corner(width - radius, height)}`,
    `H${radius}${corner(0, height - radius)}V52Z`,
  ].join('')
}
