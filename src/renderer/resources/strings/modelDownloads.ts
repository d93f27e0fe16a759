export const modelDownloadStrings = {
  modelDownloads: {
    englishSpeech: {
      title: 'Downloading Speech Recognition',
      message:
        'This model turns speech into text on your computer. Its 200 MB are downloaded once; until then, expect wrong words.',
      widget: 'Downloading Speech Recognition',
    },
    foreignSpeech: {
      title: 'Downloading Speech Recognition',
      message:
        'For other languages than English, Verbolo needs a larger model to understand speech well. Its 580 MB are downloaded once.',
      widget: 'Downloading Speech Recognition',
    },
    importNowButton: 'Import Without Waiting',
    recordNowButton: 'Record Without Waiting',
    retranscribeNowButton: 'Retranscribe Without Waiting',
    goOnButton: 'Go On Without It',
    failedTitle: 'Retry Download?',
    failed: (reason: string) => `The download has failed: ${reason}`,
    brokenOff: 'the connection broke off',
  },
}
