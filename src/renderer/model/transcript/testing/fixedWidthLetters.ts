import { afterAll, vi } from 'vitest'

/** Makes every letter 10 pixels wide: a test has no page to draw on. Call it before anything is measured. */
export function measureFixedWidthLetters(): void {
  const context = { font: '', measureText: (text: string) => ({ width: text.length * 10 }) }
  vi.stubGlobal('document', { createElement: () => ({ getContext: () => context }) })
  afterAll(() => void vi.unstubAllGlobals())
}
