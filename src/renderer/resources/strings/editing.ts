// The editor's own controls: tooltips, scenes, suggested edits, playback, meters, pauses and volume keyframes.

export const editingStrings = {
  tooltips: {
    waveformButton: 'Show/hide waveform editor',
    videoPreviewButton: 'Show/hide video preview',
    recordButton: 'Record voice narration',
    stopRecordingButton: 'Stop recording',
    jumpToStartButton: 'Jump to start',
    playButton: 'Play',
    pauseButton: 'Pause',
    propertiesPanelButton: 'Toggle Properties Panel',
    jumpToEndButton: 'Jump to end',
    audioRecordingMeter: 'Audio recording meter',
    silenceSelectionButton: 'Silence selection',
    unsilenceSelectionButton: 'Unsilence selection',
    deleteSelectionButton: 'Delete selection',
    zoomSlider: 'Drag to change zoom level',
    zoomPlus: 'Zoom in on waveform',
    zoomMinus: 'Zoom out on waveform',
    effectToggleTooltip: 'Turn on/off this plugin',
    createFlyout: 'Generate a script, audio, or avatar',
    editScript: 'Enter scripting mode',
    transcribeNonTranscribedSectionButton: 'Transcribe the current section',
    applyEffect: (effectName: string) => `Apply ${effectName} effect`,
  },
  scenes: {
    commandLabels: {
      splitSceneAtPlayhead: 'Split Scene at Playhead',
      addWordToDictionary: 'Add to Pronunciation Dictionary',
    },
    tooltips: {
      splitScene: 'Split Scene at Playhead',
      sceneBarButton: 'Show/hide scene bar',
      addSceneButton: 'Add a new scene',
    },
    sceneBar: {
      headerLabel: 'Scenes',
      splitScene: 'Split Scene',
      contents: { userAudio: 'Audio', aiVoice: 'AI Voice', scriptOnly: 'Script' },
      panelContainer: {
        expanded: 'Scene Bar Panel',
      },
    },
    sceneControls: {
      addScene: 'Add Scene',
      addSceneAfter: 'Add Scene After',
      addSceneBefore: 'Add Scene Before',
      deleteScene: 'Delete Scene',
      exportScene: 'Export Scene...',
      renameScene: 'Rename Scene',
    },
  },
  suggestedEdits: {
    label: (quantity: number) => (quantity > 1 ? 'Suggested Edits' : 'Suggested Edit'),
    fillerWords: {
      deleteFillerWordsLabel: 'Delete Filler Words',
      deleteProgress: 'Deleting filler words...',
      silenceFillerWordsLabel: 'Silence Filler Words',
      silenceFillerProgress: 'Silencing filler words...',
      silencePausesLabel: 'Silence Pauses',
      silencePausesProgress: 'Silencing pauses...',
      shortenPausesLabel: 'Shorten Pauses...',
    },
    error: {
      RequestFailedHeader: 'Request Failed',
      RequestFailedMessage: 'Failed to fetch suggested edits. Please try again later.',
    },
  },
  playModes: {
    playMode: 'Play Mode',
    loopSelection: 'Loop Selection',
    stopPlaybackAtSelection: 'Play Selection and Stop',
  },
  emptyProject: {
    recordButtonText: 'Start a recording',
    or: 'or',
    importButtonText: 'Import a file…',
    scriptingPrompt: 'Click here to start writing a script',
  },
  volumeMeterOptions: {
    audioMeterSettings: 'Audio Meter Settings',
    micRecording: 'Show Mic Level (Recording)',
    micAlways: 'Show Mic Level (Always)',
    output: 'Show Output Level',
    smart: 'Smart (Switch Automatically)',
  },
  // Reads as a sentence: greaterThan, a number, seconds, to, a number, seconds.
  shortenPausesDialog: {
    title: 'Shorten All Pauses',
    greaterThan: 'Greater than',
    seconds: 'seconds',
    to: 'to',
    progressTitle: 'Shortening pauses...',
  },
  volumeKeyframes: {
    addKeyframe: 'Add Keyframe',
    deleteKeyframe: 'Delete Keyframe',
  },
  undelete: {
    buttonText: 'Restore Audio',
    buttonTooltip: 'Restore Audio',
  },
}
