// The generate flyout of a scene, which leads to script, audio and avatar.

export const createStrings = {
  create: {
    generateScriptHeader: 'Generate Script',
    generateScriptSubheader: 'Use AI to create a script',
    generateAudioHeader: 'Generate Audio',
    generateAudioSubheader: 'Create audio using your script',
    generateAvatarHeader: 'Generate Avatar',
    generateAvatarSubheader: 'Use actors to narrate your script',
    generateAvatarLabel: 'Choose an avatar',
    chooseAVoice: 'Choose a voice',
    addAvatar: 'Add Avatar',
    audioButtonLabel: 'Audio',
    generateButtonLabel: 'Generate',
    generateButtonAriaLabel: 'Generate Avatar',
    startPreviewButtonAriaLabel: 'Start Preview',
    stopPreviewButtonAriaLabel: 'Stop Preview',
    avatarEditOverlay: 'edit',
    avatarRegenerateOverlay: 'regenerate',
    actorTooltipLabel: 'Avatar:',
    voiceTooltipLabel: 'Preview voice:',
    generateAvatarPreviewLoadError: 'Preview failed to load',
    generateAvatarAudioRequiredTitle: 'No Audio in Section',
    generateAvatarAudioRequiredSubtitle: 'You must first record or generate audio to add an avatar.',
    generateAvatarAudioUpdateRequiredTitle: 'Unable to Generate Avatar',
    generateAvatarAudioUpdateRequiredSubtitle:
      'The audio in this section has not changed. To generate a new avatar, edit the audio or select a different virtual actor.',
    generateAvatarScriptWithUserAudioPresentTitle: 'Unable to Generate Avatar',
    generateAvatarScriptWithUserAudioPresentSubtitle:
      'This section contains scripted text with no associated audio. Either remove this text, or generate an audio track before generating a video avatar.',
    offlineDialogMesssage: 'You must be connected to the internet to use this feature. ',
    offlineDialogMessageLine2: 'Please check your connection and try again.',
    getDIdTooltipActorName: (actorName: string, version: string) =>
      `${actorName} ${version} (${version === 'v4' ? 'enhanced' : 'standard'} lip sync)`,
    getDIdTooltipVoiceName: (voiceName: string) => `${voiceName} (Premium)`,
  },
}
