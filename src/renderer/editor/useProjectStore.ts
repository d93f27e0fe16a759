import { create } from 'zustand'
import type { EditTime } from '../../engine/times'
import { registerHandlers, sendLocalCommand } from '../foundation/commands/commandBus'
import { levelToDb } from '../foundation/media/levels'
import { getPageShim } from '../foundation/system/nodeShim'
import type { VerboloProject } from '../model/project/VerboloProject'
import type { SegmentCache } from '../model/project/waveform/segmentCache'
import { hasSameContent } from '../model/transcript/hasSameContent'
import type { ScriptSection } from '../model/transcript/sections/ScriptSection'
import type { Transcript } from '../model/transcript/Transcript'
import type { VerboloTime } from '../model/transcript/VerboloTime'
import { setCreateFlyoutOpenIndex, updateCanvasSize } from '../stores/useWindowDimensions'
import { type EffectState, loadVstState, noEffects } from './effectState'
import type { ProjectEditor } from './ProjectEditor'

export const MIN_SAMPLES_PER_SEGMENT = 1
export const DEFAULT_SAMPLES_PER_SEGMENT = 190
export const getMaxSamplesPerSegment = (sampleRate: number) => sampleRate / 100

/** What views draw of the open project. A value keeps its identity until it changes. */
interface ProjectValues {
  projectEditor: ProjectEditor | null
  project?: VerboloProject
  transcript?: Transcript
  transcriptModel?: VerboloProject['transcriptModel']
  vstEditor?: VerboloProject['vstEditor']
  scriptSections: readonly ScriptSection[]
  undeletePoints?: readonly VerboloTime[]
  volumeKeyframeTimes: readonly EditTime[]
  displayedTextCharacterCount: number
  projectIsEmpty: boolean
  projectLanguage: string
  /** Whether it is linked to the video editor. */
  continuousEditing: boolean
  sampleRate: number
  outputDb: number
  inputDb: number
  samplesPerSegment: number
  audioDataCache?: SegmentCache
  projectHasVisual: boolean
  canvasWidth: number
  canvasHeight: number
}

export interface ProjectState extends ProjectValues, EffectState {
  readyToRender: boolean
}

const defaultLanguage = 'en'

export const useProjectStore = create<ProjectState>(() => ({
  projectEditor: null,
  scriptSections: [],
  volumeKeyframeTimes: [],
  displayedTextCharacterCount: 0,
  projectIsEmpty: true,
  projectLanguage: defaultLanguage,
  continuousEditing: false,
  sampleRate: 0,
  outputDb: 0,
  inputDb: Number.NEGATIVE_INFINITY,
  samplesPerSegment: DEFAULT_SAMPLES_PER_SEGMENT,
  projectHasVisual: false,
  canvasWidth: 0,
  canvasHeight: 0,
  ...noEffects,
  readyToRender: false,
}))

export const { getState } = useProjectStore

/** For views, which are drawn only once the editor exists. */
export const useProjectEditor = () => useProjectStore(state => state.projectEditor as ProjectEditor)

/** Draws the view anew when another project opens, but not when this one changes. */
export const useProject = () => useProjectStore(state => state.project as VerboloProject)

type Choices = Pick<ProjectState, 'projectEditor' | 'samplesPerSegment' | 'selectedEffectIndex'>

/** Reads all values from the project again, in one change of the store. */
export function refreshProjectStore(choices: Partial<Choices> = {}): void {
  const previous = getState()
  const { projectEditor, samplesPerSegment, selectedEffectIndex } = { ...previous, ...choices }
  if (!projectEditor) return
  const values = getProjectState(projectEditor, samplesPerSegment)
  if (hasSameContent(values.volumeKeyframeTimes, previous.volumeKeyframeTimes)) {
    values.volumeKeyframeTimes = previous.volumeKeyframeTimes
  }
  const effectState = loadVstState(projectEditor.project, selectedEffectIndex, previous)
  useProjectStore.setState({ ...values, ...effectState, readyToRender: true })
}

export const onProjectModified = () => refreshProjectStore()
/** For changes that the project doesn't hear of, such as those of the presets that all projects share. */
export const updateVstList = () => refreshProjectStore()
export const setSamplesPerSegment = (samplesPerSegment: number) => refreshProjectStore({ samplesPerSegment })

/** Opens the bin for that place of the effects tray, or closes it when it shows that place already. */
export const toggleEffectBin = (index: number) =>
  refreshProjectStore({ selectedEffectIndex: index === getState().selectedEffectIndex ? -1 : index })

function getProjectState(projectEditor: ProjectEditor, samplesPerSegment: number): ProjectValues {
  const { project } = projectEditor
  const { audioModel, metadata, transcript, transcriptModel } = project
  return {
    projectEditor,
    project,
    transcript,
    transcriptModel,
    vstEditor: project.vstEditor,
    scriptSections: transcriptModel.sectionsModel.sections,
    undeletePoints: project.undeletePoints,
    volumeKeyframeTimes: project.volumeModel.volumeTimes(),
    displayedTextCharacterCount: project.displayedTextCharactersCount(),
    projectIsEmpty: project.isEmpty(),
    projectLanguage: metadata.getProjectLanguage() || defaultLanguage,
    continuousEditing: metadata.continuousEditing(),
    sampleRate: project.sampleRate,
    outputDb: project.getOutputDb() || 0,
    inputDb: levelToDb(projectEditor.microphone.getInputGain()),
    samplesPerSegment,
    audioDataCache: project.getCache(samplesPerSegment),
    projectHasVisual: audioModel.hasVisual,
    canvasWidth: audioModel.canvasWidth,
    canvasHeight: audioModel.canvasHeight,
  }
}

registerHandlers({
  updateCanvas: (_event, canvasWidth, canvasHeight) =>
    useProjectStore.setState({ canvasWidth, canvasHeight }),
  navigate(_event, target) {
    // The place behind the last effect is that of the next one.
    if (target === 'audioEffects')
      refreshProjectStore({ selectedEffectIndex: getState().appliedEffects.length })
  },
})

/** They were opened for a scene or a word of the project that has gone, and would change the one that has come. */
function closeMenusAndFlyouts(): void {
  setCreateFlyoutOpenIndex(-1)
  getPageShim()?.closeMenu()
  // As a press beside them would.
  sendLocalCommand('clickOutside', { target: null })
}

const canvasFields = ['canvasWidth', 'canvasHeight', 'projectHasVisual'] as const

useProjectStore.subscribe((state, previous) => {
  sendLocalCommand('refreshCommandStates')
  if (canvasFields.some(field => state[field] !== previous[field])) {
    updateCanvasSize(state.canvasWidth, state.canvasHeight, state.projectHasVisual)
  }
  if (state.project !== previous.project) closeMenusAndFlyouts()
})
