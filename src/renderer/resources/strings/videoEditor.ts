// The hand-over to the video editor: destinations, sync settings and version warnings.

interface VersionNumbers {
  major: number
  minor: number
  patch: number
}

const versionText = ({ major, minor, patch }: VersionNumbers) => `${major}.${minor}.${patch}`

export const videoEditorStrings = {
  warnSaveProjectBeforeExportToKelvista: 'Your Verbolo project must be saved before exporting to Kelvista.',
  syncUI: {
    sync: 'Sync',
    settings: 'Sync Settings',
  },
  exportKelvista: {
    message: (name: string) => `Exporting ${name} to Kelvista`,
    defaultProjectName: 'project',
    syncFileNameTag: ' - Verbolo',

    // Titles of the options dialog, each in two parts; the first one's second part is the project's name.
    exportOptionsTitleOriginalProject: 'Sync with',
    exportOptionsTitleCurrentProject1: 'Send to',
    exportOptionsTitleCurrentProject2: 'open project',
    exportOptionsTitleNewProject1: 'Create a new',
    exportOptionsTitleNewProject2: 'Kelvista Project',

    // Destinations and buttons
    originalProject: 'Open in original project',
    newProject: 'Create new project',
    currentProject: 'Send to open project',
    cancel: 'Cancel',
    export: 'Export',

    // Actions: caption and description
    editKelvistaTimeline1: 'Edit Kelvista Timeline',
    editKelvistaTimeline2: 'Automatically keep your entire timeline in sync',
    addToMediaBin1: 'Export to Media Bin',
    addToMediaBin2: 'Add this media to your Kelvista Media Bin',
    addToTimeline1: 'Export to Timeline',
    addToTimeline2: 'Add this media to your Kelvista Timeline',
    editAudioMediaOnly1: 'Edit Media Only',
    editAudioMediaOnly2: 'Edit only your original audio media',
    editMedia1: 'Edit Media Only',
    editMedia2: 'Edit only your original video media to match audio edits',

    // Captions and sync settings
    noCaptions: 'No Captions',
    defaultCaptions: 'Default Captions',
    dynamicCaptions: 'Dynamic Captions (Beta)',
    autoStitch: 'Auto-Stitch Edits',
    mergeMedia: 'Merge Media',
    editLockedTracks: 'Edit Locked Tracks',
    settingsDropdown: {
      title: 'Settings',
      projectTitle: 'Project',
      captioningTitle: 'Captioning',
      edits: 'Edits',
      presets: {
        presets: 'Presets',
        defaultPreset: 'Default',
        advancedEditing: 'Advanced Editing',
        settings: 'Settings',
      },
    },
    syncDialog: {
      title1: 'Syncing with',
      title2: 'Kelvista',
      captions: 'Captions',
      editSettings: 'Edit Settings',
      unlinkFromKelvista: 'Unlink From Kelvista',
      noCaptions: 'No Captions',
      defaultCaptions: 'Default Captions',
      dynamicCaptions: 'Dynamic Captions (Beta)',
    },

    // Marketing and versions
    offlineMarketing1: 'No internet connection detected.',
    offlineMarketing2: 'Please connect to the internet to try a free trial of Norvane Kelvista today!',
    requireKelvista2022Marketing: 'This feature requires Kelvista 2022',
    updateKelvistaModal: {
      line1: 'Unsupported Kelvista Version',
      linkText: 'Update Kelvista Now',
      line2: (major: number, minor: number, patch: number) =>
        `Kelvista ${major}.${minor}.${patch} is currently installed.            In order to use this feature, Kelvista must be updated to the latest version.`,
    },
    videoSupportWarning: {
      message: 'Your Verbolo project contains video',
      sendAudio: 'Send Audio Only',
      detail: (minVersion: VersionNumbers) =>
        `Verbolo can only send video to projects in Kelvista version ${versionText(minVersion)} or later.`,
    },
    videoSyncSupportWarning: {
      message: 'Your Verbolo project contains video',
      syncAudio: 'Sync Audio Only',
      detail: (minVersion: VersionNumbers) =>
        `Verbolo can only sync video to projects in Kelvista version ${versionText(minVersion)} or later.`,
    },
  },
}
