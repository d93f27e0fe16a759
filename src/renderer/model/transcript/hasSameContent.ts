/** For small plain records whose keys come in one order; others can seem to differ. */
export function hasSameContent(a: unknown, b: unknown): boolean {
  return a === b || JSON.stringify(a) === JSON.stringify(b)
}
