// New versions: the notification, the download and its progress window.

export const updateStrings = {
  // Split at its two "{}": the links `whatsNew` and `relaunchNow` stand between the pieces.
  updateReady: 'A new version of Verbolo is available. See {} or {} to update.',
  whatsNew: "what's new",
  relaunchNow: 'relaunch now',
  updatingVerbolo: 'Updating Verbolo',
  verboloIsUpdating: 'Verbolo is Updating',
  updateInProgressDialog: 'Verbolo is currently downloading the latest update.',
  finishUpdate: 'Finish Updating Now',
  postponeUpdate: 'Update on Next Launch',
  updateNotInstalled: (folder: string) =>
    `The update could not be installed, so this is still the version you had. Make sure that no other program is using "${folder}" and that you may change it, then try again.`,
  newInstallationNeeded: (version: string) =>
    `Verbolo ${version} is available, but not as an update of this installation. Please install it anew. See`,
  newVersionAtNextStart:
    'This is still the version that you had. For the new one, close Verbolo and start it again.',
  downloadingAligner: 'Downloading Aligner',

  progressModal: {
    downloadingUnspecifiedVersion: 'Downloading Latest Version',
    seeWhatsNew: 'See what’s new…',
    downloadingSpecifiedVersion: (version: string) => `Downloading Latest Version (${version})`,
  },
  internal: {
    downloadDirectly: 'Download directly',
    slowDownload:
      "Downloading this update seems to be taking a while, please message the #verbolo channel if this isn't normal for you, along with your IPv4 address (https://ipv4.icanhazip.com). You can try downloading the installer directly to see if that's faster, please let us know if it is!",
  },
}
