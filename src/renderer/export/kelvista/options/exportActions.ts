// What the user may choose, by the installed major version and by where the project came from.
import { KelvistaVersionThreasholds } from '../../../foundation/constants'
import { Settings } from '../../../foundation/settings/Settings'
import type { VerboloProject } from '../../../model/project/VerboloProject'
import { strings } from '../../../resources/strings'
import type { CaptionsType, Destination, ExportAction } from './KelvistaSyncOptions'

/** "audio" and "video" came from the video editor as such. */
export type SourceProjectType = 'none' | 'audio' | 'video' | 'linked'

export interface OfferedAction {
  readonly action: ExportAction
  readonly disabled: boolean
  readonly overlayText: string | null
}

/** The user's last action is remembered for each of these pairs. */
const actionGroups = {
  'audio-only': ['send-to-media-bin', 'send-to-timeline'],
  'audio-video': ['edit-timeline', 'edit-media-only'],
  'audio-from-kelvista': ['edit-timeline', 'edit-audio-media-only'],
} as const satisfies Record<string, ExportAction[]>

export const canEditTimelines = (major: number) => major >= KelvistaVersionThreasholds.protocolV2.major
export const hasDynamicCaptions = (major: number) => major >= KelvistaVersionThreasholds.sync.major

export function getSourceProjectType({ metadata }: VerboloProject): SourceProjectType {
  if (!metadata.getMeta('kvbKelvistaProjectPath')) return 'none'
  return metadata.getMeta('kvbSourceMediaType') === 'video' ? 'video' : 'audio'
}

export function getActionsToShow(type: SourceProjectType, major: number): readonly ExportAction[] {
  const { protocolV2, sync } = KelvistaVersionThreasholds
  if (type === 'linked' || (type === 'video' && major === protocolV2.major))
    return actionGroups['audio-video']
  return actionGroups[major < sync.major && type !== 'none' ? 'audio-from-kelvista' : 'audio-only']
}

export function getActionGroup(offered: readonly OfferedAction[]): string {
  if (offered.length !== 2) throw new Error('Unexpected actions length')
  const group = Object.entries(actionGroups).find(([, pair]) =>
    pair.every((action, index) => action === offered[index].action),
  )
  if (!group) throw new Error('Unexpected actions group')
  return group[0]
}

export function isActionAvailable(action: ExportAction, major: number, destination: Destination): boolean {
  if (action === 'edit-timeline') return canEditTimelines(major) && destination === 'originalProject'
  return action !== 'edit-media-only' || canEditTimelines(major)
}

const getOverlayText = (action: ExportAction, major: number) =>
  action === 'edit-timeline' && !canEditTimelines(major)
    ? strings.exportKelvista.requireKelvista2022Marketing
    : null

export const updateAvailableActions = (
  actions: readonly ExportAction[],
  destination: Destination,
  major: number,
): OfferedAction[] =>
  actions.map(action => ({
    action,
    disabled: !isActionAvailable(action, major, destination),
    overlayText: getOverlayText(action, major),
  }))

export const isCaptioningAvailable = (action: ExportAction) => action !== 'send-to-media-bin'
export const isClipEditOptionsAvailable = (action: ExportAction) =>
  action === 'edit-timeline' || action === 'edit-media-only'
export const isEditLockedTracksAvailable = (action: ExportAction) => action === 'edit-timeline'

export function getDefaultDestination(type: SourceProjectType): Destination {
  const remembered = Settings.exportDestinationDefault
  if (type === 'linked') return 'originalProject'
  return type === 'none' && remembered === 'originalProject' ? 'new' : remembered
}

/** The remembered one, also while it is disabled: the installed version may just not be known yet. */
export function getDefaultExportAction(offered: readonly OfferedAction[]): ExportAction {
  const remembered = Settings.kvbExportAction[getActionGroup(offered)]
  const entry =
    offered.find(({ action }) => action === remembered) ?? offered.find(({ disabled }) => !disabled)
  return entry?.action ?? 'send-to-media-bin'
}

export function getDefaultCaptionsType(major: number): CaptionsType {
  const remembered = Settings.captionExportType
  return remembered === 'syncDynamicCaptions' && !hasDynamicCaptions(major) ? 'syncNoCaptions' : remembered
}
