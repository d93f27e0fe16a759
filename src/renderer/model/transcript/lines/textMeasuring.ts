let context: CanvasRenderingContext2D | null | undefined
let currentFont = ''

/**
 * Pixels of the text drawn in the font; 0 without a drawing surface. The font must be loaded before the first
 * measuring: until then the browser measures another one, and callers keep the widths.
 */
export function getTextWidth(text: string, font: string): number {
  if (text === '') return 0
  if (context === undefined) {
    context = typeof document === 'undefined' ? null : document.createElement('canvas').getContext('2d')
  }
  if (!context) return 0
  if (currentFont !== font) context.font = currentFont = font
  return context.measureText(text).width
}

let segmenter: Intl.Segmenter | undefined

function splitIntoCharacters(text: string): Intl.Segments {
  // Making it takes some 50 ms, which the start would wait for.
  segmenter ??= new Intl.Segmenter(undefined, { granularity: 'grapheme' })
  return segmenter.segment(text)
}

/** A letter and its accent, or the parts of an emoji, can be several units of a text: no cursor belongs between. */
export function isInsideCharacter(text: string, index: number): boolean {
  return index < text.length && splitIntoCharacters(text).containing(index)?.index !== index
}

/** The letter boundary nearest to an offset from the text's left edge. */
export function findLetterHitTargetWithinWord(text: string, font: string, target: number): number {
  let left = 0
  for (const { index, segment } of splitIntoCharacters(text)) {
    const end = index + segment.length
    const right = getTextWidth(text.slice(0, end), font)
    if (right >= target) return target - left > right - target ? end : index
    left = right
  }
  return text.length
}

/** The share of the whole text's width that its first letters take. */
export function getWidthFraction(text: string, letterCount: number, font: string): number {
  const width = getTextWidth(text, font)
  return width === 0 ? letterCount / text.length : getTextWidth(text.slice(0, letterCount), font) / width
}
