export type ExportAction =
  'send-to-media-bin' | 'send-to-timeline' | 'edit-timeline' | 'edit-media-only' | 'edit-audio-media-only'
export type Destination = 'originalProject' | 'new' | 'currentlyOpen'
export type CaptionsType = 'syncNoCaptions' | 'syncDefaultCaptions' | 'syncDynamicCaptions'
export type EditPointBehavior = 'stitch-media' | 'separate-media'

/** What one hand-over or one sync is told. */
export interface KelvistaSyncOptions {
  readonly action: ExportAction
  readonly destinationProject: Destination
  readonly respectLockedTracks: boolean
  readonly syncEditPointBehavior: EditPointBehavior
  readonly syncMagicMerge: boolean
  readonly captionsType: CaptionsType
}
