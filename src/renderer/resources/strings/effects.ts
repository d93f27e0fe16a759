// Effect presets, effect chains and plug-in effects; the texts of the single effects stand in effectTexts.ts.

export const effectStrings = {
  presetControl: {
    save: 'Save Preset...',
    setDefault: 'Set Preset as Default',
    delete: 'Delete Preset...',
    userPresets: 'User Presets',
    otherPresets: 'Recent Effects',
    defaultPreset: 'Default',
    emptyPreset: 'Empty',
    wordTitle: 'New Preset',
    deleteTitle: 'Delete Preset',
    deleteLabel: 'Are you sure you want to delete this preset?',
    overwriteTitle: 'Overwrite Preset',
    overwriteMessage: (name: string) => `Would you like to replace the settings for the "${name}" preset?`,
  },
  effectChains: {
    save: 'Save Effect Chain Preset...',
    delete: 'Delete Effect Chain Preset...',
    newTitle: 'New Effect Chain Preset',
    deleteTitle: 'Delete Effect Chain Preset',
    deleteLabel: 'Are you sure you want to delete this effect chain preset?',
    overwriteTitle: 'Overwrite Effect Chain Preset',
    clearAllEffects: 'Clear All Effects',
    overwritePrompt: (name: string) =>
      `Would you like to replace the settings for the "${name}" effect chain preset?`,
  },
  effectTags: {
    new: 'New',
    beta: 'Beta',
  },
  customEffect: {
    sectionTitle: 'Custom Effects',
    addNew: 'Add New VST...',
    addNewTooltip: 'Browse for VST effect...',
    removeFromRecent: 'Remove from Recent Effects',
    showEffectButton: 'Show Effect',
    locateEffectButton: 'Locate Effect',
    reloadEffectButton: 'Reload Effect',
    orText: 'or',
    windowFailed: (name: string, reason: string) => `The plug-in "${name}" can't be shown. ${reason}`,

    // The effect's name stands between the two pieces of each message.
    missingVst: {
      beforeEffectName: 'The VST3 plugin file for',
      afterEffectName: 'could not be found.',
      helpText:
        'The plugin may have been uninstalled, moved, or renamed. Locate the plugin file to restore functionality.',
    },
    crashedVst: {
      beforeEffectName: 'Something went wrong with the VST3 plugin',
      afterEffectName: '.',
      helpText: 'Reload the effect, or remove it if the problem persists.',
    },
    loadingVST: {
      beforeEffectName: 'The VST3 plugin file for',
      afterEffectName: 'is loading...',
    },
    vstWarningModal: {
      title: 'Third-Party Plugin Warning',
      description:
        'Third-party Virtual Studio Technology (VST) plugins are not created or verified by Norvane and can pose a stability or security risk. Continue only if you trust the plugin source.',
      dontShowAgain: 'Do not show this again',
    },
  },
}
