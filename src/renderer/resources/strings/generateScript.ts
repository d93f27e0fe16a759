// The script generation panel. Its drop-downs list the keys of the choice groups in the order written here.
import { pronunciationStrings } from './pronunciations'

/**
 * The keys of the choice groups identify the options, and the values are only what the user reads,
 * so a label can be reworded without touching its key. Moving an entry also moves it on screen;
 * this relies on JavaScript keeping text keys in insertion order, whereas a key made only of
 * digits would jump to the front. Each key under typeCategories has a group of the same name under
 * types: marketing, for example, leads to Commercial and Product Demo. Nothing here enforces that
 * match, so add or rename a category in both places. The pronunciation texts are the imported
 * object itself, not a copy.
 */
export const generateScriptStrings = {
  generateScript: {
    operationsLabel: 'Options',
    durationLabel: 'Length',
    languageLabel: 'Language',
    typeLabel: 'Type',
    stylesLabel: 'Style',
    noLabel: 'No',
    importScriptButton: 'Use Current Script',
    generateScriptButton: 'Generate Script',
    textPlaceholder: 'Enter text here',
    ideaPlaceholder: 'Enter idea here',
    progressMessage: 'Generating script...',
    createWithContentPrompt:
      'Do you want to overwrite your current script or add the generated script to the end?',
    addButton: 'Add',
    overwriteButton: 'Overwrite',
    generateTranslationPrompt: 'Do you want to Generate Audio to match your new transcript language?',
    operations: {
      create: 'Create',
      rewrite: 'Rewrite',
      summarize: 'Summarize',
    },
    durations: {
      short: 'Short',
      medium: 'Medium',
      long: 'Long',
      max: 'Max',
    },
    styles: {
      enthusiastic: 'Enthusiastic',
      formal: 'Formal',
      friendly: 'Friendly',
      humorous: 'Humorous',
      informal: 'Informal',
      reserved: 'Reserved',
      serious: 'Serious',
      verbose: 'Verbose',
    },
    typeCategories: {
      corporate: 'Corporate & Business',
      educational: 'Educational',
      informational: 'Informational',
      marketing: 'Marketing & Advertising',
      socialMedia: 'Social Media',
      travel: 'Travel & Lifestyle',
    },
    types: {
      corporate: {
        training: 'Training',
        presentation: 'Presentation',
        knowledgeSharing: 'Knowledge Sharing',
      },
      educational: {
        tutorial: 'Tutorial',
        lesson: 'Lesson',
        documentary: 'Documentary',
      },
      informational: {
        review: 'Review',
        explainer: 'Explainer',
      },
      marketing: {
        commercial: 'Commercial',
        productDemo: 'Product Demo',
      },
      socialMedia: {
        vlog: 'Vlog',
        shortForm: 'Short-form',
      },
      travel: {
        travelVlog: 'Travel Vlog',
        food: 'Food & Cooking',
        fashion: 'Fashion & Beauty',
      },
    },
    errors: {
      scriptGenerationFailed: 'Script Generation failed',
      contentFiltered: 'Content Filtered',
      badResponse: 'Bad Response',
      promptLengthError: 'Prompt too Long: Enter a shorter prompt to generate script.',
    },
    pronunciations: pronunciationStrings,
  },
}
