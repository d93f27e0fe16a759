import { sendEvent } from '../foundation/cloud/analytics'
import type { MediaEdit } from '../model/project/ProjectHost'
import { useWindowDimensions } from './useWindowDimensions'

export function reportMediaEdit(edit: MediaEdit): void {
  const origin = useWindowDimensions.getState().showWaveformEditor ? 'waveform' : 'document'
  sendEvent({ name: 'media edit applied', properties: { ...edit, origin } })
}
