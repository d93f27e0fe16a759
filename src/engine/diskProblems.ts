/** What a user is told about a disk, by whatever reads or writes there. */
export const diskProblems = {
  full: 'There is not enough space left on the disk.',
  readOnly: 'The disk is read-only.',
  gone: "The disk doesn't answer, or is damaged. Make sure that it is connected.",
  fileTooLarge: 'The disk takes no file of this size. On many memory sticks (FAT32), 4 GB is the most.',
} as const
