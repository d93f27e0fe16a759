// Recording, the disk space it needs and the temporary recordings it leaves.

export const recordingStrings = {
  warnRecordingLimitReached: 'The recording limit has been reached. Recording has been stopped.',
  warnRecorderFailed:
    'The microphone could no longer be heard, and recording has been stopped. What was recorded is kept.',
  initializingRecorder: 'Initializing...',
  finalizingRecording: 'Finalizing Recording',
  recordingLabel: 'Recording…',
  recordSection: 'Record Section',
  insertRecording: 'Insert Recording',
  recordAtEnd: 'Record at End',
  micLabel: 'Mic',

  recordingInMemory: (reason: string) =>
    `The recording goes on, but it can't be written to the disk, and is kept in memory. Make room, or choose another folder after the stop. Don't quit before that.\n\n${reason}`,
  recordingNotSaved: {
    title: 'Recording Not Saved',
    message: (file: string, reason: string) =>
      `The recording could not be saved as ${file}. It is kept until you discard it: make room on the disk, or connect it again, and retry. Or choose another folder.\n\n${reason}`,
    chooseFolder: 'Choose Folder...',
    discard: 'Discard Recording',
  },
  minDiskWarning: {
    warningTitle: 'Low Disk Space',
    continueAnyway: 'Continue Anyway',
    warningMessage: (minDiskMb: number) =>
      `You have less than the recommended ${minDiskMb}MB available disk space. Your recording may be lost if you run out of disk space. Would you like to continue anyway?`,
  },
  cleanupTemporaryRecordingsDialog: {
    title: 'Temporary Recordings',
    subtitle:
      'You currently have over 2GB of temporary recordings backed up on disk. Would you like to automatically delete these recordings?',
    deleteAfterSevenDays: 'Automatically delete after 7 days',
    deleteImmediately: 'Automatically delete immediately',
    deleteNever: 'Never delete',
    confirm: 'Confirm',
    viewTemporaryRecordings: 'View Temporary Recordings',
  },
}
