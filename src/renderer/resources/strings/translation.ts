// Translating a project.
import { translationLanguageNames } from './languageNames'

export const translationStrings = {
  translation: {
    translateButton: 'Translate',
    confirmationButton: 'Translate',
    translateTooltip: 'Translate your script to another language',
    progressMessage: 'Translating...',
    translationFailedTitle: 'Translation Failed',
    translationWarningTitle: 'Save a Copy Before Translating',
    translationWarning:
      'Note: Translating the script will delete any audio. To preserve audio for future use, save a copy of the project before translating. Do you want to Cancel or Translate anyway?',
    translationPicturesWarning: 'The pictures of scenes with words will be deleted, too.',
    translateTabLabels: translationLanguageNames,

    // Error values: they are compared, never shown.
    errors: {
      incompleteProviderResponseError: 'IncompleteProviderResponseError',
      emptyProviderResponseError: 'EmptyProviderResponseError',
      failedToReadTranslations: 'FailedToReadTranslations',
      mockedTypeError: 'MockedTypeError',
    },
  },
}
