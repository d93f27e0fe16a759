import { create } from 'zustand'
import type { EditTime } from '../../engine/times'
import type { FetchableModel } from '../../protocols/installedModels'
import { registerHandlers, sendLocalCommand } from '../foundation/commands/commandBus'
import type { ScriptSelection } from '../model/transcript/selection/ScriptSelection'
import { emptySelectionRange, type SelectionRange } from '../model/transcript/selection/SelectionRange'
import type { ScriptPosition } from '../model/transcript/selection/scriptCursor'
import type { TranscriptItem, TranscriptMatch } from '../model/transcript/TranscriptItem'
import { defaultProgressState, type ProgressState, type ProgressType } from './progressState'

export { defaultProgressState, type ProgressState, type ProgressType, progressTypes } from './progressState'

export type RecordingState = 'stopped' | 'starting' | 'countingDownToStart' | 'started' | 'stopping'
type TranscriptionState = 'stopped' | 'recording' | 'importing' | 'reprocessing'
export type CreateFlyoutTabId = 'generate-script' | 'generate-audio' | 'generate-avatar'
export type UpdateType = 'appUpdate' | 'alignerUpdate' | FetchableModel

interface SearchResults {
  searchText: string
  foundWordGroups: TranscriptMatch[][]
  searchIsFocused: boolean
  /** By the id of the matched item */
  foundWords: ReadonlyMap<string, TranscriptMatch>
}

export interface MessagingBanner {
  isVisible: boolean
  data?: { text: string; link?: { url: string; text: string } }
}

export interface NotificationState {
  updateBannerVisible: boolean
  offlineBannerVisible: boolean
  messagingBannerState: MessagingBanner
  /** What the person should know of the recognizer on this computer. The model could be downloaded against it. */
  recognizerNotice: { text: string; model?: FetchableModel } | null
}

export const defaultFlyoutPanelTabId: CreateFlyoutTabId = 'generate-script'

const noNotifications: NotificationState = {
  updateBannerVisible: false,
  offlineBannerVisible: false,
  messagingBannerState: { isVisible: false },
  recognizerNotice: null,
}

/** What the editor shows and does right now. None of it belongs to the project. */
export interface UiOptionsState {
  showPropertiesPanel: boolean
  recordingState: RecordingState
  transcriptionState: TranscriptionState
  isPlaying: boolean
  progressState: Readonly<Record<ProgressType, ProgressState>>
  /** What the modal shows for a moment over the progress of long work, which goes on beneath. The newest is last. */
  briefProgress: readonly ProgressState[]
  /** Exports lie beneath all other progress: they go on while that work begins and ends. The newest is last. */
  exportProgress: readonly ProgressState[]
  selection: SelectionRange
  /** How many dialogs hold up the editor, the system's own included. */
  blockingModalsVisible: number
  signInModalVisible: boolean
  /** -1 for none */
  hoveredUndeleteMarkerEditTime: EditTime
  isEditingWordBoundary: boolean
  searchResults: SearchResults
  showShortenPausesDialog: boolean
  scriptingMode: boolean
  scriptingCursorPosition: ScriptPosition | null
  scriptingSelection: ScriptSelection | null
  /** What an input method is still putting together at the cursor. */
  scriptingComposedText: string
  /** The item under the playhead, or the one that holds the script's cursor. */
  activeWord: TranscriptItem | null
  scriptingInsertingDiacriticMac: boolean
  /** In pixels */
  scriptBubbleWidth: number
  updateWidgetState: { show: boolean; updateType: UpdateType; isButton: boolean }
  isImporting: boolean
  /** Work runs that shows questions and progress by turns. */
  isWorkingInSteps: boolean
  notificationState: NotificationState
  isRecordingFlyoutOpen: boolean
  sectionTitleFocused: boolean
  /** While the pointer of a drag rests at an edge of the document's list. */
  isScrolledByDrag: boolean
  previewPlayingId: string | null
  createFlyoutPanelActiveTabId: CreateFlyoutTabId
  recordingStartTime: EditTime | null
}

export const useUiOptionsStore = create<UiOptionsState>(() => ({
  showPropertiesPanel: false,
  recordingState: 'stopped',
  transcriptionState: 'stopped',
  isPlaying: false,
  progressState: {
    kelvistaSync: defaultProgressState,
    modal: defaultProgressState,
    inputDialog: defaultProgressState,
  },
  briefProgress: [],
  exportProgress: [],
  selection: emptySelectionRange,
  blockingModalsVisible: 0,
  signInModalVisible: false,
  hoveredUndeleteMarkerEditTime: -1,
  isEditingWordBoundary: false,
  searchResults: { searchText: '', foundWordGroups: [], searchIsFocused: false, foundWords: new Map() },
  showShortenPausesDialog: false,
  scriptingMode: false,
  scriptingCursorPosition: null,
  scriptingSelection: null,
  scriptingComposedText: '',
  activeWord: null,
  scriptingInsertingDiacriticMac: false,
  scriptBubbleWidth: 0,
  updateWidgetState: { show: false, updateType: 'appUpdate', isButton: false },
  isImporting: false,
  isWorkingInSteps: false,
  notificationState: noNotifications,
  isRecordingFlyoutOpen: false,
  sectionTitleFocused: false,
  isScrolledByDrag: false,
  previewPlayingId: null,
  createFlyoutPanelActiveTabId: defaultFlyoutPanelTabId,
  recordingStartTime: null,
}))

const { getState, setState } = useUiOptionsStore
export const getUiOptionsState = getState

/** Makes the setter of one field. */
const setterOf =
  <Field extends keyof UiOptionsState>(field: Field) =>
  (value: UiOptionsState[Field]): void =>
    setState({ [field]: value })

export const setTranscriptionState = setterOf('transcriptionState')
export const setShowPropertiesPanel = setterOf('showPropertiesPanel')
export const setHoveredUndeleteMarkerEditTime = setterOf('hoveredUndeleteMarkerEditTime')
export const setSectionTitleFocused = setterOf('sectionTitleFocused')
export const setActiveWord = setterOf('activeWord')
export const setIsScrolledByDrag = setterOf('isScrolledByDrag')
export const setScriptingComposedText = setterOf('scriptingComposedText')
export const setScriptingInsertingDiacriticMac = setterOf('scriptingInsertingDiacriticMac')
export const setScriptBubbleWidth = setterOf('scriptBubbleWidth')
export const setImportStatus = setterOf('isImporting')
export const setIsWorkingInSteps = setterOf('isWorkingInSteps')
export const setIsRecordingFlyoutOpen = setterOf('isRecordingFlyoutOpen')
export const setSignInModalVisible = setterOf('signInModalVisible')
export const setRecordingStartTime = setterOf('recordingStartTime')
export const setIsPlaying = setterOf('isPlaying')
export const setSelection = setterOf('selection')
export const editWordBoundary = setterOf('isEditingWordBoundary')
export const setPreviewPlayingId = setterOf('previewPlayingId')
export const setCreateFlyoutPanelActiveTabId = setterOf('createFlyoutPanelActiveTabId')
export const resetCreateFlyoutPanelActiveTab = () => setCreateFlyoutPanelActiveTabId(defaultFlyoutPanelTabId)

/** Until its words are there, too. */
export const isRecording = () => getState().recordingState !== 'stopped'

/** Recording needs the room of the properties panel. */
export function setRecordingState(recordingState: RecordingState): void {
  const isStopped = recordingState === 'stopped'
  setState(({ showPropertiesPanel }) => ({
    recordingState,
    showPropertiesPanel: isStopped && showPropertiesPanel,
    transcriptionState: isStopped ? 'stopped' : 'recording',
  }))
}

/** Fields that are left out keep their values. */
export function updateProgressState(changes: Partial<ProgressState>): void {
  const type = changes.progressType ?? 'modal'
  setState(({ progressState }) => ({
    progressState: { ...progressState, [type]: { ...progressState[type], ...changes } },
  }))
}

export function resetProgressState(type: ProgressType): void {
  setState(({ progressState }) => ({ progressState: { ...progressState, [type]: defaultProgressState } }))
}

/** Of long work, also while the modal shows something else for a moment. */
export function getWorkProgress({ exportProgress, progressState }: UiOptionsState): ProgressState {
  const { modal } = progressState
  return modal.isVisible ? modal : (exportProgress.at(-1) ?? modal)
}

/** What the progress modal shows. */
export const getShownProgress = (state: UiOptionsState): ProgressState =>
  state.briefProgress.at(-1) ?? getWorkProgress(state)

export const changeProgressLayer = (
  layer: 'briefProgress' | 'exportProgress',
  change: (shown: readonly ProgressState[]) => ProgressState[],
) => setState(state => ({ [layer]: change(state[layer]) }))

export const toggleShowPropertiesPanel = () =>
  setState(({ showPropertiesPanel }) => ({ showPropertiesPanel: !showPropertiesPanel }))
export const toggleScriptingMode = () => setState(({ scriptingMode }) => ({ scriptingMode: !scriptingMode }))
export const showShortenPausesDialog = () => setState({ showShortenPausesDialog: true })
export const closeShortenPausesDialog = () => setState({ showShortenPausesDialog: false })

export const setSearchResults = (changes: Partial<SearchResults>) =>
  setState(({ searchResults }) => ({ searchResults: { ...searchResults, ...changes } }))

/** An index that is left out keeps its value. */
export function setScriptingCursorPosition(position: Partial<ScriptPosition> | null): void {
  setState(({ scriptingCursorPosition }) => ({
    scriptingCursorPosition: position && {
      wordIndex: 0,
      letterIndex: 0,
      ...scriptingCursorPosition,
      ...position,
    },
  }))
}

export const setScriptingSelection = (selection: ScriptSelection | null | undefined) =>
  setState({ scriptingSelection: selection ? { ...selection } : null })

const changeBlockingModalsVisible = (change: number) =>
  setState(({ blockingModalsVisible }) => ({ blockingModalsVisible: blockingModalsVisible + change }))
export const incrementBlockingModalsVisible = () => changeBlockingModalsVisible(1)
export const decrementBlockingModalsVisible = () => changeBlockingModalsVisible(-1)

export const setUpdateWidgetState = (changes: Partial<UiOptionsState['updateWidgetState']>) =>
  setState(({ updateWidgetState }) => ({ updateWidgetState: { ...updateWidgetState, ...changes } }))
const hideUpdateWidget = () => setUpdateWidgetState({ show: false, updateType: 'appUpdate', isButton: false })

export function updateNotificationState<Banner extends keyof NotificationState>(
  banner: Banner,
  value: NotificationState[Banner],
): void {
  setState(({ notificationState }) => ({ notificationState: { ...notificationState, [banner]: value } }))
}
export const clearNotificationState = () => setState({ notificationState: noNotifications })

export const resetUi = () =>
  setState({
    showPropertiesPanel: false,
    scriptingInsertingDiacriticMac: false,
    isRecordingFlyoutOpen: false,
    sectionTitleFocused: false,
  })

const tabsByTarget = new Map<string, CreateFlyoutTabId>([
  ['generateScript', 'generate-script'],
  ['generateAudio', 'generate-audio'],
  ['generateAvatar', 'generate-avatar'],
])

/** The targets of links into the application. */
export function navigate(target: string): void {
  const tab = tabsByTarget.get(target)
  if (tab) setCreateFlyoutPanelActiveTabId(tab)
  if (target === 'audioEffects') setShowPropertiesPanel(true)
}

registerHandlers({
  togglePropertiesPanel: toggleShowPropertiesPanel,
  playbackStarted: () => setIsPlaying(true),
  playbackStopped: () => setIsPlaying(false),
  selectionRangeChanged: (_event, selection) => setSelection(selection),
  setBlockingModal: (_event, isShown) => changeBlockingModalsVisible(isShown ? 1 : -1),
  undeletePointConfirmed: () => setHoveredUndeleteMarkerEditTime(-1),
  editWordBoundary: (_event, isEditing) => editWordBoundary(isEditing),
  promptShortenPauses: showShortenPausesDialog,
  scriptingSelectionChanged: (_event, selection) => setScriptingSelection(selection),
  updateAvailable: () => setUpdateWidgetState({ show: true, updateType: 'appUpdate', isButton: false }),
  updateReady: () => {
    hideUpdateWidget()
    updateNotificationState('updateBannerVisible', true)
  },
  showAppOfflineBar: (_event, isOffline) => updateNotificationState('offlineBannerVisible', isOffline),
  updateMessagingBanner: (_event, banner) => updateNotificationState('messagingBannerState', banner),
  showUpdateWidget: (_event, updateType, isButton = false) =>
    setUpdateWidgetState({ show: true, updateType, isButton }),
  hideUpdateWidget,
  dismissNotification: clearNotificationState,
  updatePreviewPlayingId: (_event, id) => setPreviewPlayingId(id),
  updateCreateFlyoutPanelActiveTabId: (_event, id) => setCreateFlyoutPanelActiveTabId(id),
  resetUi,
  navigate: (_event, target) => navigate(target),
})

useUiOptionsStore.subscribe(() => sendLocalCommand('refreshCommandStates'))
