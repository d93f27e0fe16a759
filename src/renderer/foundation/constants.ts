/** Values that hold everywhere in the application. Outside addresses are in `deployment.ts`. */

// Files and folders

export const fileExtensions = {
  audio: { mp3: 'mp3', m4a: 'm4a', wav: 'wav', wave: 'wave', aiff: 'aiff' },
  video: {
    mp4: 'mp4',
    qcap: 'qcap',
    avi: 'avi',
    mpg: 'mpg',
    mpeg: 'mpeg',
    mts: 'mts',
    m2ts: 'm2ts',
    wmv: 'wmv',
    mov: 'mov',
  },
  verbolo: 'verbolo',
  nvxproj: 'nvxproj',
  json: 'json',
  txt: 'txt',
  srt: 'srt',
  rtf: 'rtf',
  backwardCompatibleExt: 'bc.json',
  verboloAssetExt: 'assetvid',
  transcriptExt: 'transcript',
  captionsExt: 'captions',
} as const

export const audioFileExtensions: readonly string[] = Object.values(fileExtensions.audio)
export const videoFileExtensions: readonly string[] = Object.values(fileExtensions.video)
export const textFileExtensions: readonly string[] = [fileExtensions.txt, fileExtensions.rtf]

export const dottedExtension = <Extension extends string>(extension: Extension) => `.${extension}` as const

export const fileNames = {
  transcript: 'transcript.json',
  transcriptAutoSave: (baseName: string) => `transcript-${baseName}.json`,
  projectData: 'Project Data',
  autoSave: 'Backup',
  kelvistaExport: { folder: 'KelvistaExports', payloadFile: 'protocolData.json' },
  kelvistaSync: {
    payloadFile: 'payload.json',
    editListFile: 'editList.json',
    tempEditListFile: 'editList.temp.json',
    /** Follows the original project's name, hence the blank. */
    wavFile: ' - Verbolo.wav',
  },
  temporaryRecordings: 'Temporary Recordings',
} as const

export const forcedAlignerConfig = { localDirectoryName: 'Aligner', modelsDirectoryName: 'models' } as const
export const ttsPreviewDirectoryName = 'previews'

// Edit rates, units of time, kinds of audio

export const editRates = {
  video30: 30,
  video60: 60,
  audio16000: 16000,
  audio22050: 22050,
  audio32000: 32000,
  audio44100: 44100,
  audio48000: 48000,
  audio88200: 88200,
  audio96000: 96000,
  /** Every project's edit rate: all the rates above divide it, so a frame or a sample is a whole number. */
  flicksPerSecond: 705_600_000,
} as const

export const secondInMilliseconds = 1000
export const minuteInMilliseconds = 60_000
export const hourInMilliseconds = 3_600_000
export const dayInMilliseconds = 86_400_000
export const minuteInSeconds = 60
export const minutesInADay = 1440
export const dayInHours = 24

export const audioEncoding = {
  mp3: 'audio/mp3',
  opus: 'audio/ogg; codecs=opus',
  pcm: (sampleRate: number) => `audio/pcm;rate=${sampleRate}`,
} as const

// Limits of recording and editing

export const defaultRecordingTimeLimitInSeconds = 1800
export const defaultRecordingTimeRemainingLimitInSeconds = 30
export const voiceCloneRecordingTimeLimitInSeconds = 180
export const defaultMinDiskSpaceMbRequiredForRecording = 500
export const bytesInMb = 1_048_576
export const maxUndoStackSize = 500
export const maxProjectNameLength = 40
export const windowsMaximumPathLength = 260
export const maxVoiceClonesPerUser = 2
/** Seconds of silence that start a new section. */
export const defaultSectionBreakGapLength = 5
/** Seconds of silence that can end a paragraph. */
export const lineBreakGap = 1
export const sectionSentenceLimit = 5
export const sectionWordLimit = 200
export const SILENCE_DURATION_IN_SECONDS = 0.5
export const RENDER_TAIL_DURATION_IN_SECONDS = 2
export const minimumTranscriptItemLengthInSamples = 500
export const minimumWordDurationInSeconds = 0.01
export const wordPlaceholderLengthInSeconds = 0.1
export const insertedPeriodLengthInSeconds = 0.25
export const minimumPunctuationLengthInSeconds = 0.1
// A pause below the first is small, below the second a comma, below the third a period, else a full pause.
export const minimumGapLengthInSeconds = 0.5
export const maximumCommaLengthInSeconds = 1
export const maximumPeriodLengthInSeconds = 1.25

// Levels and meters, in decibels

export const dbFactor = 20
export const minDb = -60
export const minGain = 0.00001
export const gainMinDb = -61
export const gainMaxDb = 6
export const gainSliderStep = 0.1
export const meterDbTicks: readonly number[] = [
  -60, -50, -45, -40, -35, -30, -24, -21, -18, -15, -12, -9, -6, -3, 0,
]
export const outputMeterDbTicks: readonly number[] = [...meterDbTicks, 3, 6]
export const volumeKeyframeDbTicks: readonly number[] = [...outputMeterDbTicks, 12]
/** Decibels per millisecond. */
export const dbFalloffRate = 0.0118
export const volumeMeterBehaviorNames = ['micRecording', 'micAlways', 'output', 'smart'] as const

// Network and sign-in

export const statusCodes = {
  unauthorized: 401,
  forbidden: 403,
  conflict: 409,
  notFound: 404,
  contentTooLarge: 413,
  unprocessableEntity: 422,
  tooManyRequests: 429,
  unavailableLegalReasons: 451,
  unavailable: 503,
} as const

export const webSocketCloseCodes = {
  normal: 1000,
  remotePeerLeaving: 1001,
  protocolError: 1002,
  couldNotProcessInput: 1003,
  reserved: 1004,
  other: 1005,
  abnormal: 1006,
  invalidData: 1007,
  policyViolation: 1008,
  frameLimitExceeded: 1009,
  extensionNotAvailable: 1010,
  unexpectedCondition: 1011,
  handshakeError: 1015,
} as const

export const uriSchemes = { kelvista: 'rorurarezividud', verbolo: 'zeredazadoziro' } as const
export const norvaneAudioImport = 'norvaneAudioImport'
/** The scheme of the application's own pages. */
export const appPageScheme = 'verboloapp'

export const scopes: readonly string[] = [
  'nvx.emailmarketing.write',
  'nvx.verbolo.token.create',
  'nvx.ai.voice.read',
  'nvx.ai.voice.generate',
  'nvx.ai.actor.read',
  'nvx.ai.avatar.generate',
  'nvx.ai.avatar.read',
  'nvx.captions.read',
  'nvx.captions.write',
  'nvx.contentcredentials.sign',
  'offline_access',
]

export const outageBannerFeatureFlag = 'banner-outage'
export const defaultBannerPollingInterval = 1_800_000
export const fastBannerPollingInterval = 600_000
export const alignerDownloadConfig = { alignerDownloadTimeout: 10_000 } as const
export const generateAvatarTimeoutMs = 30_000
/** A translation's time-out grows with the project's duration, between the two durations. */
export const translationTimeoutConfig = {
  durationMinS: 1800,
  durationMaxS: 5400,
  timeoutMinMs: 30_000,
  timeoutMaxMs: 300_000,
} as const

// The video editor Kelvista offers a feature from its version here on.
export const KelvistaVersionThreasholds = {
  minVersion: { major: 21, minor: 0, patch: 0 },
  protocolV2: { major: 22, minor: 0, patch: 0 },
  sync: { major: 23, minor: 0, patch: 0 },
  videoExport: { major: 24, minor: 1, patch: 0 },
  videoSyncExport: { major: 24, minor: 1, patch: 4 },
  initSync: { major: 25, minor: 0, patch: 0 },
  assetVid: { major: 26, minor: 0, patch: 0 },
  localSessionMap: { major: 26, minor: 3, patch: 0 },
} as const

// Texts

export const nonBreakingSpace = '\u00A0'
export const sentenceEndPunctuation: ReadonlySet<string> = new Set(['!', '?', '.'])
export const defaultTtsStyle = 'Default'

const vowels: readonly string[] = ['a', 'e', 'i', 'o', 'u']
/** The letters that a dead key's accent may stand on. */
export const validDiacriticCharactersMap: Readonly<Record<string, readonly string[]>> = {
  '\u00B4': vowels,
  '\u0060': vowels,
  '\u02C6': vowels,
  '\u00A8': vowels,
  '\u02DC': [...vowels, 'n'],
}
export const combiningDiacriticUnicodeMap: Readonly<Record<string, string>> = {
  '\u0060': '\u0300',
  '\u00B4': '\u0301',
  '\u02C6': '\u0302',
  '\u02DC': '\u0303',
  '\u00A8': '\u0308',
}

// The user interface: class names, sizes in pixels, stacking order

export const classNames = {
  transcriptItem: 'transcript-item',
  transcriptItemText: 'transcript-item-text',
  /** Keyboard shortcuts are ignored inside such an element. */
  hotkeyBoundary: 'hotkey-boundary',
  scriptSection: 'script-section',
  scriptSectionContainer: 'script-section-container',
  sectionTitle: 'section-title',
  sectionTitleContainer: 'section-title-container',
  sectionTitleInput: 'section-title-input',
  nonTranscribedSectionOverlay: 'non-transcribed-section-overlay',
  nonranscribedSectionTooltipContainer: 'non-transcribed-section-tooltip-container',
  nonranscribedSectionFlyoutPanel: 'non-transcribed-section-flyout-panel',
  eventHandlingBoundary: 'event-boundary',
  basicModal: 'basic-modal',
  recordCreateButton: 'record-create-button',
  /** For tests that drive the window. */
  testClasses: {
    mainPanelAreaStartRecordingText: 't-main-panel-area-start-recording-text',
    activeText: 't-active-text',
    selectionHandle: 't-selection-handle',
    undeleteMarker: 't-undelete-marker',
    controlPanelButtons: {
      recordButton: 't-record-button',
      pauseButton: 't-pause-button',
      playButton: 't-play-button',
    },
    hesitation: 't-transcript-item-hesitation',
    silence: 't-transcript-item-silence',
    pause: 't-transcript-item-pause',
    export: {
      exportButton: 't-export-button',
      exportAudioButton: 't-export-audio',
      exportToFileModalOk: 't-export-to-file-ok',
    },
    timerText: { big: 't-timer-text-big', small: 't-timer-text-small' },
    waveformPanel: {
      header: 't-waveform-header-title',
      activeText: 't-waveform-panel-active-text',
      toggleButton: 't-waveform-panel-toggle-button',
      wordBoxText: 't-word-box-text',
      styledSelection: 't-styled-selection',
    },
  },
} as const

export const testIds = { menus: { fileMenu: 'file-menu', editMenu: 'edit-menu' } } as const
export const sectionScrollingContainerId = 'section-list'

export const waveformEditorPanelDimensions = {
  defaultPanelHeight: 438,
  timelineHeight: 40,
  wordBoxHeight: 22,
  wordBoxPadding: 6,
  scrollbarHeight: 20,
  scrollbarPadding: 20,
  get heightForThingsOtherThanWaveform() {
    return this.timelineHeight + this.wordBoxHeight + this.wordBoxPadding + this.scrollbarHeight
  },
} as const
export const sceneBarPanelHeight = 100
export const createPanelHeight = 495
export const ttsVoiceItemDimensions = { heightPx: 68, widthPx: 370 } as const

export const zIndex = {
  applicationMenu: 9999,
  whatsNewModal: 8000,
  debugOverlay: 1100,
  signIn: 1010,
  featureSwitchModal: 1005,
  aboutModel: 1004,
  modalInput: 1003,
  recordingCountdown: 1002,
  modalProgress: 1000,
  modalDefault: 900,
  help: 101,
  header: 100,
  propertiesPanelDropdown: 50,
  tooltip: 24,
  createFlyout: 23,
  createButtonBorder: 22,
  createButtonButton: 21,
  createButtonCanvas: 20,
  playhead: 10,
  wordBoxOverlay: 6,
  selectionTimeline: 6,
  exportDropdown: 6,
  selection: 5,
} as const

export const buttonNumbers = { leftButton: 0 } as const
/** A delayed progress window shows only after this time. */
export const progressModalDelayMs = 1000
export const generateAvatarRegenerateFlagDebounceTimeMs = 500
export const numErrorStackTraceFrames = 30
export const maxRecentProjects = 10
