// Pages of the maker's web site that links in the application lead to. The services on this computer have them all.

/** Each is asked for as `/redirect.asp?target=NAME`, without a token. */
export const helpTargets = [
  'ProductHelp',
  'TechnicalSupport',
  'SupportTicket',
  'ProductFeedback',
  'MyAccountUrl',
  'keyboard_shortcut_help',
  'HelpAudioFx',
  'HelpGenerateScript',
  'HelpPronunciation',
  'HelpRecord',
  'HelpSceneBar',
  'HelpSplitScene',
  'HelpSuggestedEdits',
  'HelpTextToSpeech',
  'HelpVideoAvatar',
  'HelpVideoPreview',
  'LearnMore',
  'LearnMoreImportFormats',
  'LearnMoreShareData',
  'LearnMoreVCRedist',
  'avatar_retirement',
  'elevenlabs_voice_retirement',
] as const
export type HelpTarget = (typeof helpTargets)[number]

/** Those for which a deployment names an address of its own. */
export const pageNames = [
  'onboardingVideoIframeSrc',
  'kelvistaMarketingIframeSrc',
  'releaseNotesLatest',
  'releaseNotesAll',
  'downloadKelvista',
  'debugMenuFeatureSwitchHelp',
  'openAiContentFilter',
] as const
export type PageName = (typeof pageNames)[number]
