/** Reads "#7666c3" or "#76c", with or without the "#". */
export function hexToRgb(hex: string) {
  const digits = /^#?([\da-f]{3}|[\da-f]{6})$/i.exec(hex)?.[1]
  if (!digits) throw new Error(`Error executing hexToRgb with hex ${hex}`)
  const pairs = digits.length === 3 ? [...digits].map(digit => digit + digit) : digits.match(/../g)!
  const [r, g, b] = pairs.map(pair => Number.parseInt(pair, 16)) as [number, number, number]
  return { r, g, b }
}

export function hexWithOpacity(hex: string, opacity: number) {
  const { r, g, b } = hexToRgb(hex)
  return `rgba(${r}, ${g}, ${b}, ${opacity})`
}
