import { afterAll, vi } from 'vitest'

/** Makes letters 10 pixels wide, accents 0: a test has no page to draw on. Call it before anything is measured. */
export function measureFixedWidthLetters(): void {
  const measureText = (text: string) => ({ width: text.replace(/\p{M}/gu, '').length * 10 })
  const context = { font: '', measureText }
  vi.stubGlobal('document', { createElement: () => ({ getContext: () => context }) })
  afterAll(() => void vi.unstubAllGlobals())
}
