// The audio generation panel: voices and their options, voice cloning, filters and errors.
import { genderDisplayNames, localeDisplayNames } from './languageNames'

/**
 * The part of a voice that the description functions below read. Typing is structural, so a larger
 * voice object can be passed as it is, provided its metadata has these fields.
 */
interface DescribedVoice {
  metadata: {
    /**
     * Restricted to the keys of the gender table, so the lookups below need no fallback, unlike
     * those for locale codes, which may have no entry.
     */
    gender: keyof typeof genderDisplayNames
    /**
     * Only the length is read, to decide whether the voice counts as multilingual, which is why
     * the element type is left unknown.
     */
    languageSummaries: readonly unknown[]
    /**
     * May be missing; the accessibility text then puts an empty string in its place, so the word
     * "undefined" is not read out.
     */
    description?: string
  }
}

function languagesDescription(voiceLanguages: readonly string[]) {
  // A code without an entry in the table maps to undefined and is dropped here, so the sentence
  // lists only languages that have a name. Duplicates are kept: two codes with the same display
  // name would both be listed.
  const names = voiceLanguages.map(code => localeDisplayNames[code]).filter(name => name !== undefined)
  if (names.length < 2) return ''
  // Made only here: it takes longer than all other texts together, and the start waits for them.
  return `I speak ${new Intl.ListFormat('en', { type: 'conjunction' }).format(names)}.`
}

/**
 * Fixed texts are plain strings, and texts that depend on a value are functions called when they
 * are shown. The gender and locale tables are therefore read at the time of the call, not while
 * this object is being built. Callers reach each text by its key path, so moving or renaming a key
 * means changing its users too.
 */
export const generateAudioStrings = {
  generateAudio: {
    customVoicesSectionTitle: 'Custom Voices',
    premiumVoicesSectionTitle: 'Premium Voices',
    defaultVoicesSectionTitle: 'Default Voices',
    deleteCustomVoiceButton: 'Delete Voice',
    deleteCustomVoiceConfirmationDialogTitle: 'Delete Custom Voice',
    deleteCustomVoiceConfirmationDialogMessage: 'Are you sure you want to delete this custom voice?',
    generateAudioButton: 'Generate Audio',
    pleaseWaitMessage: 'Generating speech from text...',
    previewAudioButton: 'Preview',
    previewChangesAudioButton: 'Preview Changes',
    saveChanges: 'Save Changes',
    saveCustomVoiceButton: 'Save Custom Voice',
    noCustomVoicesMessage: 'Voices you edit and save appear here',
    applyToEntireProject: 'Apply to entire project',
    ariaLabels: {
      undoButtonAriaLabel: 'Reset to default',
    },
    quality: {
      header: 'Generate Audio Quality',
      low: 'Low Quality - Fastest Creation',
      medium: 'Medium Quality - Faster Creation',
      high: 'High Quality - Slower Creation',
      ultra: 'Ultra Quality - Slowest Creation',
    },
    // Names of the factory voice presets
    presets: {
      default: 'Default',
      friendlyFeminineVoice: 'Friendly Feminine Voice',
      conversationalMasculineVoice: 'Conversational Masculine Voice',
      narratorVoice: 'Narrator Voice',
      witnessProtectionVoice: 'Witness Protection Voice',
      tinyContraptionsVoice: 'Tiny Contraptions Voice',
      // Expects a name ready for display, since no locale table is consulted here: "Spanish" gives
      // "Default Spanish", whereas a code would appear as the raw code.
      defaultForLanguage: (languageName: string) => `Default ${languageName}`,
    },

    generateAudioEditLabels: {
      speed: 'Speed',
      stability: 'Stability',
      similarity: 'Similarity',
      styleExaggeration: 'Style Exaggeration',
      speakerBoost: 'Speaker Boost',
      pitch: 'Pitch',
      style: 'Style',
    },
    generateAudioEditVoiceOptionsTooltips: {
      speed:
        'Speed up or slow down generated speech. Note: Extreme values may negatively affect speech quality.',
      stability:
        'Increase to make the voice more consistent between regenerations; may also result in a more monotone voice. Decrease for more emotional variation between regenerations.',
      similarity:
        'Increase to adhere more closely to the voice in the training model. Note: Very high values can cause artifacts; experiment to find your optimal value.',
      styleExaggeration:
        'Increase for a more exaggerated style than in the training model. 0.0 is recommended for stability and generation speed.',
      speakerBoost:
        'Boost the similarity of the generated speech to the training model. Note: This option requires more time to generate audio.',
    },

    warnings: {
      // The middle piece is a link.
      elevenLabsRetirement: {
        start: 'Some Premium voices from ElevenLabs will be retired on December 31, 2026. ',
        link: 'Learn more',
        end: ' about replacement options.',
      },
    },
    errors: {
      voicesUnavailableHeading: 'Audio Generation Unavailable',
      voicesUnavailableSubheading: 'Audio generation is temporarily unavailable. Try again in a few minutes.',
      defaultVoicesUnavailableSubheading:
        'We can’t generate Default Voices right now. To try again later, click Generate > Generate Audio or edit the script.',
      cloneLoadFailure: 'Voice clones failed to load',
      genericErrorHeading: 'Error Generating Audio',
      genericErrorMessage:
        'An error occurred while generating audio. Please try again later or try a different voice if the error persists.',
      // The sentence goes in whole, without quotes, shortening or a closing full stop, so its own
      // punctuation ends the message and a long sentence makes a long message.
      unspokenSentence: (sentence: string) => `The voice can’t say this sentence: ${sentence}`,
    },

    voiceItem: {
      featuredTag: 'Featured',
      // Zero or one style yields undefined, not an empty string, so the caller can leave the label
      // out; putting the result straight into a template would print "undefined". Three styles
      // give "• 3 Styles", with the bullet included to set it off from text before it.
      stylesLabel: (styleCount: number) => (styleCount > 1 ? `• ${styleCount} Styles` : undefined),
      languagesDescription,
      // Short line for a voice. With a locale named English, two language summaries and a gender
      // shown as Feminine it gives "English (Multilingual) • Feminine"; with one summary the
      // bracketed part disappears. A locale code without a name contributes an empty string. The
      // multilingual mark depends on the summaries in the metadata, while the accessibility text
      // below goes by the list of codes passed to it.
      metadataDescription: (localeCode: string, { metadata }: DescribedVoice) =>
        `${localeDisplayNames[localeCode] ?? ''}${metadata.languageSummaries.length > 1 ? ' (Multilingual)' : ''} • ${genderDisplayNames[metadata.gender]}`,
      accessibility: {
        description: (localeCode: string, { metadata }: DescribedVoice, voiceLanguages: readonly string[]) =>
          [
            `${localeDisplayNames[localeCode] ?? ''}${voiceLanguages.length > 1 ? ', Multilingual' : ''},`,
            `${genderDisplayNames[metadata.gender]} ${metadata.description ?? ''}`,
            languagesDescription(voiceLanguages),
          ].join('\n'),
        // The voice name keeps the labels apart when several voices each have an edit button;
        // voices that share a name also share a label.
        editButton: (voiceName: string) => `Edit voice ${voiceName}`,
        // Pairs with the stop label below: the caller picks one of the two by whether the preview
        // is playing, as no state is held here.
        startPreviewButton: (voiceName: string) => `Start previewing voice ${voiceName}`,
        // Takes the same name as the start label, so only the verb changes when the button
        // switches over.
        stopPreviewButton: (voiceName: string) => `Stop previewing voice ${voiceName}`,
      },
    },

    voiceCloning: {
      emptyVoiceCloneHeading: 'Your Voice Here',
      emptyVoiceCloneText: 'Create your personal voice clone',
      emptyVoiceCloneAccessibility: 'Create your personal voice clone',
      clonedVoicesSectionTitle: 'Cloned Voices',
      creatingVoiceClone: 'Creating voice clone...',
      errorVoiceClone: 'Error',
      // Adds the clone's name, which the visible text creatingVoiceClone leaves out, so that
      // clones in progress can be told apart by ear.
      creatingVoiceCloneAccessibility: (voiceName: string) => `Creating voice clone: ${voiceName}`,
      // The visible errorVoiceClone text is just "Error"; this version says what failed and for
      // which voice.
      errorVoiceCloneAccessibility: (voiceName: string) => `Voice clone error: ${voiceName}`,

      // The wizard, in the order of its screens
      create: {
        setupTitle: 'CLONE YOUR VOICE',
        nameLabel: 'Name',
        microphoneLabel: 'Microphone',
        noMicrophoneAvailable: 'No microphone available',
        setupSubtitle:
          'A sample script will be shown on the next screen for you to record. It will capture a range of sounds to train your unique voice clone.',
        learnMore: 'Learn more about the process.',
        getStarted: 'Get Started',
        instructionsSubtitle: 'The script will appear here one section at a time.',
        instructionsClickRecordPrefix: 'Click',
        instructionsClickRecordSuffix: ' Record below to begin.',
        instructionsReminder:
          'Remember: Choose a quiet, distraction-free environment and speak at your natural tone, speed, and cadence. You can restart at any time. Typical recordings take around one minute to complete. At three minutes the recording will automatically stop.',
        recordingTipsTitle: 'Recording tips',
        estimatedTime: 'Estimated time: 1 min',
        record: 'Record',
        next: 'Next',
        restart: 'Restart',
        done: 'Done',
        recordingInProgress: 'Recording',
        recordedTitle: 'Script Recorded!',
        consentLabel: 'I give Kelvista Verbolo consent to create a synthetic version of my voice.',
        consentLearnMore: 'Learn more',
        createVoiceClone: 'Create Voice Clone',
        restartRecording: 'Restart Recording',
        reviewRecording: 'Review Recording',
        stopReview: 'Stop Review',
        // Pages count from one and are not shifted here: the second of five screens is passed as 2
        // and 5 and reads "2/5".
        pageIndicator: (currentPage: number, totalPages: number) => `${currentPage}/${totalPages}`,
        // The number is spoken as passed and without a unit, so 3 gives "Recording starts in 3". A
        // fraction would be read out in full, so the caller should pass whole seconds.
        countdownAccessibility: (secondsRemaining: number) => `Recording starts in ${secondsRemaining}`,
        errors: {
          scriptFetchFailedTitle: 'Unable to Load Script',
          scriptFetchFailedMessage: "Verbolo couldn't load the sample script. Please try again.",
          generalFailureTitle: 'Could Not Create Voice Clone',
          generalFailureMessage:
            'Verbolo encountered a problem and could not create your voice clone. Please try again.',
          recordingFailedTitle: 'Microphone Access Needed',
          recordingFailedMessage:
            'Verbolo needs access to a microphone to record your voice. Connect a microphone or allow access in your system settings, then try again.',
          recordingRejectedTitle: 'Could Not Create Voice Clone',
          recordingRejectedMessage:
            "Verbolo couldn't use this recording to create your voice clone. Record the sample script in your natural voice and a supported language, and make sure your voice is clear.",
          submissionFailedTitle: 'Could Not Create Voice Clone',
          submissionFailedMessage:
            'Verbolo encountered a problem and could not create your voice clone. Please try again.',
          generateFailedTitle: 'Unable to Create Voice Clone',
          scriptVersionMismatchTitle: 'Record a New Script',
          scriptVersionMismatchMessage:
            'The sample script has changed since your recording started. Record the new script to finish creating your voice clone.',
          cloneLimitExceededTitle: 'Maximum Voice Clones Reached',
          cloneLimitExceededMessage:
            'Your account can have up to two voice clones. Delete an existing clone, then try again.',
          tryAgain: 'Try Again',
        },
      },
      edit: {
        nameLabel: 'Name',
        nameInputAriaLabel: 'Voice name',
        deleteCloneConfirmationDialogTitle: 'Delete Voice Clone',
        deleteCloneNoVariationsDialogMessage: 'Are you sure you want to delete this voice clone?',
        // Exactly one variation needs its own wording, because both the noun and the digit's
        // agreement change; 4 gives "4 saved voices created from it". Zero would fall into the
        // plural branch and read "0 saved voices", so for a clone without variations the caller
        // should use deleteCloneNoVariationsDialogMessage instead.
        deleteCloneConfirmationDialogMessage: (variationCount: number) =>
          variationCount === 1
            ? 'Are you sure you want to delete this voice clone? 1 saved voice created from it will also be deleted.'
            : `Are you sure you want to delete this voice clone? ${variationCount} saved voices created from it will also be deleted.`,
        errors: {
          deleteCloneFailedTitle: 'Unable to Delete Voice Clone',
          deleteCloneFailedMessage: 'Something went wrong. Please try again.',
        },
      },
    },

    filtering: {
      gender: {
        sectionLabel: 'GENDER',
        all: 'All',
        feminine: 'Feminine',
        masculine: 'Masculine',
      },
      language: {
        sectionLabel: 'LANGUAGE',
      },
      accent: {
        sectionLabel: 'ACCENT',
        all: 'All Accents',
      },
      category: {
        sectionLabel: 'CATEGORY',
        all: 'All Categories',
        narrativeAndStory: 'Narrative & Story',
        conversational: 'Conversational',
        charactersAndAnimation: 'Characters & Animation',
        socialMedia: 'Social Media',
        entertainmentAndTv: 'Entertainment & TV',
        advertisement: 'Advertisement',
        informativeAndEducational: 'Informative & Educational',
      },
      age: {
        sectionLabel: 'AGE',
        young: 'Young',
        middleAged: 'Middle-Aged',
        senior: 'Senior',
      },
      errors: {
        noVoicesFoundHeading: 'No Voices Found',
        noVoicesFoundSubheading: 'Try another search term or change the filters.',
      },
    },
  },
}
