import { connectToShell } from '../../../shell/page/connectToShell'
import { updateStrings } from '../../resources/strings/updates'
import { releaseNotesParameter, updateChannels } from './protocol'

const texts = updateStrings.progressModal
const versionLine = document.getElementById('latest-version')!
const link = document.getElementById('releaseNotes') as HTMLAnchorElement
const waitingBar = document.getElementById('indeterminate-progress-bar')!
const bar = document.getElementById('determinate-progress-bar') as HTMLProgressElement

versionLine.textContent = texts.downloadingUnspecifiedVersion
link.textContent = texts.seeWhatsNew
link.href = new URLSearchParams(location.search).get(releaseNotesParameter) ?? ''

const { messenger } = connectToShell()
messenger.on(updateChannels.version, (_event, version: string) => {
  versionLine.textContent = texts.downloadingSpecifiedVersion(version)
})
messenger.on(updateChannels.progress, (_event, percent: number) => {
  waitingBar.hidden = true
  bar.hidden = false
  bar.value = Math.max(bar.value, percent)
})
