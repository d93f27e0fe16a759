// Prompts around the aligner, which times the words of a transcript to the audio.

export const alignmentStrings = {
  alignment: {
    alignmentCancelPrompt: {
      title: 'Alignment in process',
      message:
        'Timing alignment not complete. Editing will be inaccurate until the transcription has been properly aligned.',
      alignButtonLabel: 'Align',
      cancelButtonLabel: 'Cancel',
    },
    alignmentDownloadPrompt: {
      title: 'Downloading Alignment Engine',
      message:
        "Our alignment engine precisely aligns your audio to a text transcription. After the download is complete, you'll have accurate text-based editing for all your future projects.",
      recordWithoutAlignerForNowButton: 'Record Without Aligner For Now',
      recordWithoutAlignerButton: 'Record Without Aligner',
      retranscribeWithoutAlignerButton: 'Retranscribe Without Aligner',
      cancelRecordingButton: 'Cancel Recording',
      importWithoutAlignerButton: 'Import Without Aligner',
      cancelImportButton: 'Cancel Import',
      cancelRetranscriptionButton: 'Cancel Retranscription',
    },
    alignmentInstallErrorDialog: {
      title: 'Retry Aligner Install?',
      message:
        'Failed to download aligner, which can improve transcription timing. Would you like to retry, or continue without the aligner?',
      continueWithoutAlignerButtonText: 'Continue without Aligner',
    },
  },
}
