// The user's choices for a hand-over, and for the syncs of a linked project.
import { create } from 'zustand'
import { Settings } from '../../../foundation/settings/Settings'
import {
  getActionGroup,
  getActionsToShow,
  getDefaultCaptionsType,
  getDefaultDestination,
  getDefaultExportAction,
  isActionAvailable,
  isCaptioningAvailable,
  isClipEditOptionsAvailable,
  isEditLockedTracksAvailable,
  type OfferedAction,
  type SourceProjectType,
  updateAvailableActions,
} from './exportActions'
import type {
  CaptionsType,
  Destination,
  EditPointBehavior,
  ExportAction,
  KelvistaSyncOptions,
} from './KelvistaSyncOptions'
import {
  createSyncSettingsPresetEditor,
  defaultEditSettings,
  defaultPresetId,
  type EditSettings,
  pickEditSettings,
  type SyncPresets,
} from './syncPresets'

export interface KelvistaExportState extends EditSettings {
  exportAction: ExportAction
  destination: Destination
  captionsType: CaptionsType
  /** Made when a screen first needs it: that reads a store of the main process. */
  syncPresets: SyncPresets | null
  selectedPresetId: string
  availableActions: readonly OfferedAction[]
  /** The installed major version; 0 while it is unknown. */
  kelvistaVersion: number
  captioningAvailable: boolean
  clipEditOptionsAvailable: boolean
  editLockedTracksAvailable: boolean
}

export const useKelvistaExportStore = create<KelvistaExportState>(() => ({
  exportAction: 'send-to-media-bin',
  destination: 'new',
  captionsType: Settings.captionExportType,
  ...defaultEditSettings,
  syncPresets: null,
  selectedPresetId: defaultPresetId,
  availableActions: [],
  kelvistaVersion: 0,
  captioningAvailable: true,
  clipEditOptionsAvailable: true,
  editLockedTracksAvailable: true,
}))

const { getState, setState } = useKelvistaExportStore

const withAction = (exportAction: ExportAction) => ({
  exportAction,
  captioningAvailable: isCaptioningAvailable(exportAction),
  clipEditOptionsAvailable: isClipEditOptionsAvailable(exportAction),
  editLockedTracksAvailable: isEditLockedTracksAvailable(exportAction),
})

/** Replaces every choice by what is remembered. Returns what brings the earlier choices back. */
export function initialize(type: SourceProjectType, major: number): () => void {
  const syncPresets = getState().syncPresets ?? createSyncSettingsPresetEditor()
  const earlier = { ...getState(), syncPresets }
  const destination = getDefaultDestination(type)
  const availableActions = updateAvailableActions(getActionsToShow(type, major), destination, major)
  const selectedPresetId = syncPresets.getDefaultPresetId()
  setState({
    ...withAction(getDefaultExportAction(availableActions)),
    ...pickEditSettings(syncPresets.getPreset(selectedPresetId) ?? defaultEditSettings),
    destination,
    captionsType: getDefaultCaptionsType(major),
    syncPresets,
    selectedPresetId,
    availableActions,
    kelvistaVersion: major,
  })
  return () => setState(earlier)
}

export function updateAction(action: ExportAction): void {
  const { kelvistaVersion, destination, availableActions } = getState()
  if (isActionAvailable(action, kelvistaVersion, destination)) setState(withAction(action))
  Settings.kvbExportAction = { ...Settings.kvbExportAction, [getActionGroup(availableActions)]: action }
}

export function updateDestination(destination: Destination): void {
  const { kelvistaVersion, exportAction, availableActions: earlier } = getState()
  const actions = earlier.map(({ action }) => action)
  const availableActions = updateAvailableActions(actions, destination, kelvistaVersion)
  const stays = isActionAvailable(exportAction, kelvistaVersion, destination)
  setState({
    destination,
    availableActions,
    ...withAction(stays ? exportAction : getDefaultExportAction(availableActions)),
  })
  Settings.exportDestinationDefault = destination
}

export function updateCaptioning(type: CaptionsType): void {
  setState({ captionsType: getState().captioningAvailable ? type : 'syncNoCaptions' })
  Settings.captionExportType = type
}

export const updateEditLockedTracks = (editLockedTracks: boolean) => setState({ editLockedTracks })
export const updateSyncMagicMerge = (syncMagicMerge: boolean) => setState({ syncMagicMerge })
export const updateSyncEditPointBehavior = (syncEditPointBehavior: EditPointBehavior) =>
  setState({ syncEditPointBehavior })

export function setPreset(id: string): void {
  const preset = getState().syncPresets?.getPreset(id)
  if (preset) setState({ selectedPresetId: id, ...pickEditSettings(preset) })
}

export function savePreset(label: string, replacedId?: string): void {
  const { syncPresets } = getState()
  if (!syncPresets) return
  const preset = { label, ...pickEditSettings(getState()) }
  setState({ selectedPresetId: syncPresets.savePreset(preset, replacedId) })
}

/** The selected one. The settings stay as they are. */
export function deletePreset(): void {
  const { syncPresets, selectedPresetId } = getState()
  if (!syncPresets) return
  syncPresets.deletePreset(selectedPresetId)
  setState({ selectedPresetId: syncPresets.getDefaultPresetId() })
}

/** For the sync of a linked project. */
export function getCurrentState(): KelvistaSyncOptions {
  const { exportAction, captionsType, editLockedTracks, syncEditPointBehavior, syncMagicMerge } = getState()
  return {
    action: exportAction,
    destinationProject: 'originalProject',
    respectLockedTracks: !editLockedTracks,
    syncEditPointBehavior,
    syncMagicMerge,
    captionsType,
  }
}

/** For a hand-over. */
export function getChosenOptions(): KelvistaSyncOptions {
  const { destination, captioningAvailable, captionsType } = getState()
  return {
    ...getCurrentState(),
    destinationProject: destination,
    captionsType: captioningAvailable ? captionsType : 'syncNoCaptions',
  }
}
