import { verbolo_analytics_default as analytics } from '../foundation/cloud/verboloAnalytics'
import type { MediaEdit } from '../model/project/ProjectHost'
import { useWindowDimensions } from './useWindowDimensions'

const reporters = {
  delete: analytics.deleteSelection,
  silence: analytics.silenceSelectionOrPauses,
  shorten: analytics.shortenPauses,
  'insert silence': analytics.insertSilence,
  restore: analytics.restoreAudio,
}

export function reportMediaEdit(edit: MediaEdit): void {
  const origin = useWindowDimensions.getState().showWaveformEditor ? 'waveform' : 'document'
  reporters[edit.action]({ ...edit, origin })
}
