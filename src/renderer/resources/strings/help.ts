// The help menu and the tutorial tips that explain a control beside it.

export const helpStrings = {
  help: {
    help: 'Help',
    overviewVideo: 'Overview Video…',
    productHelp: 'Kelvista Verbolo Help',
    technicalSupport: 'Technical Support...',
    submitFeedback: 'Submit Product Feedback...',
    keyboardShortcuts: 'Keyboard Shortcuts',
    whatsNew: "What's New in Kelvista Verbolo",
    learnMore: {
      default: 'Learn more…',
      generateScript: 'Learn More About AI Script Generation',
      textToSpeech: 'Learn More About Text-to-Speech',
      sceneBar: 'Learn More',
    },

    // Tutorial tips
    helpToggle: {
      header: 'Tutorial Tips',
      detail:
        'Hover over a control to see what it does and how to use it. Switch these tips off here once you know your way around.',
    },
    waveformToggle: {
      header: 'Waveform Editor',
      detail:
        'Open the waveform to see your audio while you edit its text. Here you can fine-tune word timings, pauses and volume.',
    },
    suggestedEditsPage1: {
      header: 'Suggested Edits',
      detail:
        'With a few clicks, delete or silence all filler words (um’s, uh’s, and repeated words) and shorten all long pauses in your audio.',
    },
    suggestedEditsPage2: {
      header: 'Filler Words Settings',
      detail:
        'Your project, your preferences. Choose which types of words and phrases are marked as filler words in the Settings menu.',
    },
    suggestedEditsPage3: {
      header: 'Non-destructive Editing',
      detail:
        'Each change you make (whether an individual edit or a suggested edit) can quickly be undone in the text editor, then tweaked and adjusted using the waveform editor.',
    },
    playbackMode: {
      header: 'Playback Modes',
      detail: 'Loop a selection to hear it again and again, or play it once and stop at its end.',
    },
    propertiesPanelToggle: {
      header: 'Properties and FX',
      detail:
        'Adjust the volume of your project and add effects, such as noise removal or an equalizer. Effects apply to the whole project and can be changed at any time.',
    },
    propertiesPanelCustomEffects: {
      header: 'Add Custom Effects',
      detail: 'Have a favorite VST3 plug-in? Import it and use it alongside the built-in effects.',
    },
    individualFx: {
      header: 'Individual FX',
      detail:
        'Turn an effect on or off to hear the difference. When it sounds right, save its settings as a preset to use again later.',
    },
    createFlyout: {
      header: 'Generate',
      detail: 'Turn your script into speech with an AI voice, or add a video avatar to present it.',
    },
    modifyFlyout: {
      header: 'Generate',
      detail: 'Try a different voice for the generated audio, or change the avatar that presents it.',
    },
    createUserAudio: {
      header: 'Create',
      detail: 'Replace your recording with an AI voice that speaks the same words.',
    },
    fileDropZone: {
      header: 'Drop Your File Here',
      detail:
        'Drag an audio, video or text file here to import it. Speech is transcribed, so you can edit it like a document.',
    },
    addText: {
      header: 'Add Text',
      detail: 'No recording yet? Start with a script: type it, paste it or let AI write a first draft.',
    },
    paragraphsAndSections: {
      header: 'Paragraphs & Sections',
      detail: 'Press Enter once to start a new paragraph, or twice to start a new section.',
    },
    editGeneratedAudio: {
      header: 'Edit Generated Audio',
      detail:
        'Double-click the text to return to scripting mode and change your script. When you’re done, the audio is updated to match.',
    },
    toggleVideoPreview: {
      header: 'Video Preview',
      detail: 'Show or hide the video preview to see how your edits affect the picture.',
    },
    generateScriptCarousel: {
      header: 'Generate Script',
      detail:
        'Describe your idea, then choose a type and a style. AI writes a script that you can edit freely.',
    },
    generateAvatarCarousel: {
      header: 'Generate a Video Avatar',
      detail: 'Choose a virtual presenter to bring your narration to the screen.',
    },
    generateAudioCarousel: {
      header: 'Generate Audio from Text',
      detail:
        'Turn your script into natural-sounding speech. Preview the AI voices and pick the one that suits your project.',
    },
    recordButton: {
      header: 'Record Voice Narration',
      detail:
        'Select a microphone and record audio for your project. You can choose to insert the recording at your current location or at the end of the project.',
    },
    translateButton: {
      header: 'Translate Your Project',
      detail:
        'Translate your script into another language, then generate audio to match.\n\nTip: Save each translation as a separate project to keep your original script and audio.',
    },
    sceneBar: {
      header: 'Scene Bar',
      detail: 'Move through your project scene by scene. You can also split, add and delete scenes here.',
    },
  },
}
