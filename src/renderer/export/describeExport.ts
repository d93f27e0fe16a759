import type { VerboloProject } from '../model/project/VerboloProject'

/** The properties of the analytics event "media exported". */
export function describeExport(
  { audioModel, duration }: VerboloProject,
  destination: 'local' | 'kelvista',
  action: 'export' | 'sync',
) {
  return {
    destination,
    format: audioModel.hasVisual ? ['video', 'audio'] : ['audio'],
    'duration seconds': Math.floor(duration),
    'aspect ratio': 'unknown',
    effects: audioModel.getEffects(),
    action,
  }
}
