interface HslColor {
  readonly h: number
  readonly s: string
  readonly l: string
}

interface ColorFromStringOptions {
  lowerCase?: boolean
  saturation?: string
  lightness?: string
}

export function generateNumberHashFromString(text: string): number {
  let hash = 0
  for (let index = 0; index < text.length; index++) hash = ((hash << 5) - hash + text.charCodeAt(index)) | 0
  return hash
}

/** The hue is the hash with its decimal point after the first digit, in full turns; it can exceed 360°. */
export function generateHSLColorFromHash(hash: number, s = '50%', l = '50%'): HslColor {
  const size = Math.abs(hash)
  const fraction = size / 10 ** (String(size).length - 1)
  return { h: Math.round(360 * fraction), s, l }
}

export function generateHSLColorFromString(
  text: string,
  { lowerCase = false, saturation, lightness }: ColorFromStringOptions = {},
): HslColor {
  const hash = generateNumberHashFromString(lowerCase ? text.toLowerCase() : text)
  return generateHSLColorFromHash(hash, saturation, lightness)
}

/** The same text always gives the same colour. */
export function getHSLCssColorFromString(text: string): string {
  if (text === '') return 'transparent'
  const { h, s, l } = generateHSLColorFromString(text)
  return `hsl(${h}, ${s}, ${l})`
}

/** A name's initials: of its first and last word, or the first two letters of its only one. */
export function getDisplayTextFromUserDisplayName(userDisplayName = ''): string {
  const words = userDisplayName.replace(/[.+@]/g, '').split(' ')
  const firstLetters = (word: string, count: number) => [...word].slice(0, count).join('')
  const first = words[0]!
  return words.length > 1 ? firstLetters(first, 1) + firstLetters(words.at(-1)!, 1) : firstLetters(first, 2)
}
