// The avatar generation panel.

export const generateAvatarStrings = {
  generateAvatar: {
    generateAvatarButton: 'Generate Avatar',
    pleaseWaitMessage: 'Generating avatar...',
    regenerateOverlayDialog: 'Would you like to regenerate using your current avatar or select a new avatar?',
    selectNewAvatarButton: 'Select New Avatar',
    regenerateAvatarButton: 'Regenerate Avatar',
    deprecatedAvatarHeading: 'This avatar is no longer available',
    deprecatedAvatarSubheading:
      'Content already generated with this avatar still works. To regenerate or make changes, select a new avatar.',
    aspectRatios: {
      label: 'Size',
    },
    resolution: {
      header: 'Resolution',
      _480: '480p',
      _720: '720p',
      _1080: '1080p',
    },
    errors: {
      avatarsUnavailableHeading: 'Avatars Unavailable',
      avatarsUnavailableSubheading1: 'Kelvista Verbolo cannot generate avatars at this time.',
      avatarsUnavailableSubheading2: 'An issue occurred with the service.',
      avatarsUnavailablePostGenerateInfoDialogError:
        'Kelvista Verbolo cannot generate avatars at this time. An issue occurred with the service.',
      userBannedSubheading1: "Verbolo has restricted this account's access to avatar generation.",
      userBannedSubheading2: 'Please submit a support ticket to learn more.',
      supportTicketHyperlink: 'support ticket',
      avatarsPayloadTooLargeHeading: 'Unable to Generate Avatar',
      avatarsPayloadTooLargeInfoDialogError:
        'This scene exceeds the 5-minute limit for avatar generation. Split the content into shorter scenes, then try again.',
      avatarsTooManyRequestsHeading: 'Unable to Generate Avatar',
      avatarsTooManyRequestsInfoDialogError:
        'You have exceeded the number of avatars you can generate for this service at this time. Please try again later.',
    },
    filtering: {
      genderLabel: 'GENDER',
      gender: {
        all: 'All',
        feminine: 'Feminine',
        masculine: 'Masculine',
      },
      clearAllLabel: 'Clear All',
      noAvatarsFoundHeading: 'No Avatars Found',
      noAvatarsFoundSubheading: 'Try another search term or change the filters.',
      ariaLables: {
        filterButton: 'Filter button',
      },
    },
    avatarListSections: {
      defaultAvatarsLabel: 'Default',
      deprecatedWarningHeader: 'The following avatars will be retired soon',
      deprecatedWarningSubheader: 'You can generate them in your projects until July 17, 2026.',
      // Only the label is converted, as the rest of the text is already in capitals: "Default"
      // becomes "DEFAULT AVATARS". Callers can thus pass a label in normal case, such as
      // defaultAvatarsLabel, and use the same value for the unavailable texts below, which keep
      // its case. The conversion does not depend on the user's locale.
      heading: (label: string) => `${label.toUpperCase()} AVATARS`,
      unavailable: {
        // The label keeps the case it is passed in, so "Default" gives "Default Avatars
        // Unavailable". An already capitalised section heading would stand out here, so pass the
        // plain label.
        heading: (label: string) => `${label} Avatars Unavailable`,
        // The label opens the second sentence, so it should start with a capital letter. For
        // "Default" that sentence reads "Default Avatars are temporarily unavailable." Both
        // sentences come back as a single string, with no line break between them.
        subHeading: (label: string) =>
          `There is an issue with the service. ${label} Avatars are temporarily unavailable.`,
      },
    },
  },
}
