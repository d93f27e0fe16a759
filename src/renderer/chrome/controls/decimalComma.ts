import type { ClipboardEvent, KeyboardEvent } from 'react'

/** For number fields with decimals: where the browser speaks English, it takes no comma. */
export function typeDecimalComma(event: KeyboardEvent): void {
  if (event.key !== ',') return
  event.preventDefault()
  enter('.')
}

/** Texts have a minus sign of their own, and sometimes separators between the thousands. */
export function pasteNumber(event: ClipboardEvent, hasDecimals = true): void {
  event.preventDefault()
  const number = event.clipboardData.getData('text/plain').trim().replace('−', '-')
  enter(hasDecimals ? number.replace(/[.,](?=.*[.,])/g, '').replace(',', '.') : number)
}

/** As if it had been typed: an undo takes it back. */
const enter = (text: string) => document.execCommand('insertText', false, text)
