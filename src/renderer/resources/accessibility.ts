// Texts and role names that only assistive technology reads, grouped by control.

const states = {
  disabled: ' (disabled)',
  selected: ' (selected)',
}

export const accessibilityStrings = {
  roles: {
    dialog: 'dialog',
    button: 'button',
    switch: 'switch',
    group: 'group',
    region: 'region',
  },
  states,

  effectTrayButton: {
    addEffect: 'Add effect',
    effectLabel: (effectName: string, isDisabled: boolean, isSelected: boolean) =>
      `${effectName} effect${isDisabled ? states.disabled : ''}${isSelected ? states.selected : ''}.`,
  },
  effectBin: {
    effectSettings: (effectName: string) => `${effectName} effect settings`,
    effectSelection: 'Effect selection',
  },
  effectControls: {
    dropdownGroup: (label: string, parameterName: string) => label || parameterName,
    dropdownSelector: (label: string) => `${label} selector`,
    toggleSwitchGroup: (label: string, subLabel?: string) => (subLabel ? `${label} ${subLabel}` : label),
  },
  propertiesPanel: {
    regionLabel: 'Properties Panel',
    outputGain: 'Output gain (dB)',
    maxPeak: (valueDb: string) => `Highest peak ${valueDb} dB, click to reset`,
    dockButton: {
      dock: 'Dock properties panel',
      undock: 'Undock properties panel',
    },
  },
  gainSlider: {
    inputGroup: 'Input gain control',
    outputGroup: 'Output gain control',
    inputLabel: (valueDb: number | string) => `Input gain ${valueDb} dB`,
    outputLabel: (valueDb: number | string) => `Output gain ${valueDb} dB`,
    valueText: (valueDb: number | string) => `${valueDb} dB`,
  },

  recording: {
    startRecording: 'Start recording',
    stopRecording: 'Stop recording',
    recordingOptions: 'Recording options',
    selectMicrophone: 'Select microphone input',
    inputLevelMeters: 'Input level meters',
    insertAtCurrentPosition: 'Insert recording at current position',
    recordAtEnd: 'Record at end of project',
    leftChannelLevel: 'Left channel input level',
    rightChannelLevel: 'Right channel input level',
    leftChannelOutputLevel: 'Left channel output level',
    rightChannelOutputLevel: 'Right channel output level',
    /** Channels count from 1. */
    channelInputLevel: (channelNum: number) => `Channel ${channelNum} input level`,
  },
  audioDevices: {
    inputOutputSettings: 'Audio input and output device settings',
  },
  helpToggle: {
    enable: 'Enable help tooltips',
    disable: 'Disable help tooltips',
  },
  playMode: {
    dropdownMenu: 'Play mode options',
    toggleButton: (mode: string) => (mode === 'default' ? 'Toggle loop or playback mode' : `${mode} mode`),
  },
  videoPreview: 'Video preview',
  warning: 'Warning',
  document: {
    script: 'Script',
    pause: 'Pause',
    notTranscribed: 'Not transcribed',
    sceneMenu: (sceneNumber: number) => `Menu of scene ${sceneNumber}`,
    sceneTitle: (sceneNumber: number) => `Title of scene ${sceneNumber}`,
  },
  sceneBar: {
    sceneBarItemAiIconAriaLabel: 'AI-Generated-Media',
  },

  modalLinks: {
    viewAcknowledgements: 'View acknowledgements for third-party software',
    learnMoreAnalytics: 'Learn more about sharing analytics data',
    openFeatureSwitches: 'Open feature switches settings',
    seeAllReleaseNotes: 'See all Verbolo release notes in your browser',
    openLogFiles: (appName: string) => `Open ${appName} log files in file explorer`,
  },
}
