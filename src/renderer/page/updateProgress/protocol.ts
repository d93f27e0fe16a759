/** What the main process tells the update window. */
export const updateChannels = {
  version: 'update-version',
  /** In percent */
  progress: 'update-progress',
} as const

/** The query parameter of the page's address that holds the address of the release notes. */
export const releaseNotesParameter = 'releaseNotes'
