/** Pieces of at most that length, cut at blanks. A run without one is cut where the piece is full. */
export function splitLongText(text: string, maxLength: number): string[] {
  const pieces: string[] = []
  for (let start = 0; start < text.length; ) {
    const limit = start + maxLength
    const blank = limit < text.length ? text.lastIndexOf(' ', limit) : limit
    const end = blank > start ? blank : limit
    pieces.push(text.slice(start, end).trim())
    start = end
  }
  return pieces
}
