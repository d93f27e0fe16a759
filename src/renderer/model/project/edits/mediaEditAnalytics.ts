import { sendEvent } from '../../../foundation/cloud/analytics'

/** The page says here what it shows. */
export const editSurroundings = { isWaveformShown: () => false }

interface MediaEdit {
  type: 'manual' | 'automatic'
  action: 'delete' | 'silence' | 'shorten' | 'insert silence'
  /** What an automatic edit was looking for. */
  autoEditType?: string
}

export function reportMediaEdit(edit: MediaEdit): void {
  const origin = editSurroundings.isWaveformShown() ? 'waveform' : 'document'
  sendEvent({ name: 'media edit applied', properties: { ...edit, origin } })
}
