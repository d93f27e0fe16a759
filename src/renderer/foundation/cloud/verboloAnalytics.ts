import { type AnalyticsEvent, initAnalytics, sendEvent, setKelvistaVersion } from './analytics'

type Properties = AnalyticsEvent['properties']

const plainEvent = (name: string) => () => sendEvent({ name, properties: {} })
const eventWith = (name: string) => (properties: Properties) => sendEvent({ name, properties })
const mediaEdit = eventWith('media edit applied')
const mediaGeneration = eventWith('media generation completed')

/** Gives every event its name, by which the analytics service knows it. */
export const verbolo_analytics_default = {
  initAnalytics,
  setKelvistaVersion,

  newProject: plainEvent('new project created'),
  signInCompleted: plainEvent('sign-in completed'),
  toggleHelp: eventWith('toggled help'),
  /** To be called before the setting changes: it is the last event that is sent. */
  toggleAnalytics({ shareAnalytics }: { shareAnalytics: boolean }) {
    if (!shareAnalytics) sendEvent({ name: 'toggled analytics', properties: { shareAnalytics } })
  },

  editWordBoundary: mediaEdit,
  deleteSelection: mediaEdit,
  silenceSelectionOrPauses: mediaEdit,
  shortenPauses: mediaEdit,
  restoreAudio: mediaEdit,
  insertSilence: mediaEdit,
  editSingleKeyframe: (action: 'added' | 'adjusted' | 'removed') =>
    mediaEdit({ type: 'keyframing', action, origin: 'waveform', range: 'single keyframe' }),
  editMultiKeyframe: () =>
    mediaEdit({ type: 'keyframing', action: 'adjusted', origin: 'waveform', range: 'multi keyframe' }),
  replaceWord: plainEvent('replaced word'),
  effectsChanged: eventWith('effects changed'),

  sceneAdded: plainEvent('scene added'),
  sceneDeleted: plainEvent('scene deleted'),
  sceneExported: plainEvent('scene exported'),
  sceneSplit: plainEvent('scene split'),
  toggleSceneBarAnalytics: eventWith('toggled scene bar'),

  mediaImported: eventWith('media imported'),
  recordingCreated: eventWith('recording created'),
  transcriptionAttempted: eventWith('transcription attempted'),
  alignmentAttempted: eventWith('alignment attempted'),
  scriptAdded: eventWith('script added'),
  mediaExported: eventWith('media exported'),
  captionsAdded: eventWith('captions added'),

  scriptGenerationCompleted: eventWith('script generation completed'),
  translationCompleted: eventWith('translation completed'),
  avatarMediaGenerationCompleted: mediaGeneration,
  ttsMediaGenerationCompleted: mediaGeneration,
  voiceCloneCreated: eventWith('voice clone created'),
  voiceCloneAttempted: eventWith('voice clone attempted'),
  voiceCloneFailed: eventWith('voice clone failed'),
}
