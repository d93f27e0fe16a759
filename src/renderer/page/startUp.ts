import { hasCliArguments, hasLoginAction } from '../../cli/parseArguments'
import { BannerWorker } from '../chrome/banner/BannerWorker'
import { refuseStrayClicks } from '../chrome/controls/refuseStrayClicks'
import { initializeShortcuts } from '../chrome/shortcuts/initializeShortcuts'
import {
  detachRefreshCommandsListener,
  initializeRefreshCommandsListener,
} from '../chrome/shortcuts/refreshCommandsListener'
import { registerSubHandlers } from '../editor/commands/registerSubHandlers'
import { updateMenuStatus } from '../editor/commands/updateMenuStatus'
import { DebugHandlers } from '../editor/debug/DebugHandlers'
import { processInitialCommandLine } from '../editor/files/startUpProject'
import type { ProjectEditor } from '../editor/ProjectEditor'
import { watchMicrophones } from '../editor/recording/watchMicrophones'
import { useSigninStore } from '../foundation/cloud/signIn/useSigninStore'
import { Settings } from '../foundation/settings/Settings'
import { Owner } from '../foundation/tasks/Owner'
import { whenState } from '../foundation/tasks/whenState'
import { refreshInstalledRecognition } from '../transcription/recognizers/installedRecognition'
import { watchOutputDevices } from './outputDevices'
import { promptUserForTemporaryRecordingCleanup } from './temporaryRecordings'
import { warnWithoutFolderAccess } from './warnWithoutFolderAccess'

/** Connects the editor to keys, menus and the system. Calls back when the page can be drawn; returns what ends it all. */
export function startUp(
  editor: ProjectEditor,
  firstOnlineCheck: Promise<void>,
  onInitialized: () => void,
): () => void {
  const owned = new Owner()
  initializeShortcuts()
  owned.add(registerSubHandlers(editor))
  owned.add(new DebugHandlers(editor).registerHandlers())
  initializeRefreshCommandsListener(updateMenuStatus)
  owned.add(detachRefreshCommandsListener)
  // The stores were filled before anyone listened, and most of the File menu starts disabled.
  updateMenuStatus()
  owned.add(preventDraggingOfContent())
  owned.add(refuseStrayClicks())

  owned.add(watchMicrophones(editor))
  owned.add(watchOutputDevices(() => editor.player.getOutputDevices()))
  void warnWithoutFolderAccess()
  void firstOnlineCheck.then(async () => {
    onInitialized()
    const signedIn = whenState(useSigninStore, state => state.isSignedIn)
    // The first estimate of a transcription's time needs it.
    void signedIn.then(() => refreshInstalledRecognition())
    if (!startsWithoutSignIn()) await signedIn
    await processInitialCommandLine(editor)
    await signedIn
    void whenState(useSigninStore, state => state.isOnline).then(() => new BannerWorker().start())
    await promptUserForTemporaryRecordingCleanup()
  })
  return () => owned.dispose()
}

/** Such a line signs in by itself, or has to tell its client that nobody is signed in. */
function startsWithoutSignIn(): boolean {
  const args = Settings.commandLineArguments ?? []
  return hasLoginAction(args) || (Settings.headlessMode && hasCliArguments(args))
}

/** Pictures and selected texts would otherwise follow the pointer like files. */
function preventDraggingOfContent(): () => void {
  const prevent = (event: DragEvent) => event.preventDefault()
  document.addEventListener('dragstart', prevent)
  return () => document.removeEventListener('dragstart', prevent)
}
