import { BannerWorker } from '../chrome/banner/BannerWorker'
import { initializeShortcuts } from '../chrome/shortcuts/initializeShortcuts'
import {
  detachRefreshCommandsListener,
  initializeRefreshCommandsListener,
} from '../chrome/shortcuts/refreshCommandsListener'
import { registerSubHandlers } from '../editor/commands/registerSubHandlers'
import { updateMenuStatus } from '../editor/commands/updateMenuStatus'
import { processInitialCommandLine } from '../editor/files/startUpProject'
import type { ProjectEditor } from '../editor/ProjectEditor'
import { watchMicrophones } from '../editor/recording/watchMicrophones'
import { useSigninStore } from '../foundation/cloud/signIn/useSigninStore'
import { Owner } from '../foundation/tasks/Owner'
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
  initializeRefreshCommandsListener(updateMenuStatus)
  owned.add(detachRefreshCommandsListener)
  // The stores were filled before anyone listened, and most of the File menu starts disabled.
  updateMenuStatus()
  owned.add(preventDraggingOfContent())

  owned.add(watchMicrophones(editor))
  owned.add(watchOutputDevices(() => editor.player.getOutputDevices()))
  void warnWithoutFolderAccess()
  void firstOnlineCheck.then(async () => {
    onInitialized()
    await when('isSignedIn')
    // The first estimate of a transcription's time needs it.
    void refreshInstalledRecognition()
    await processInitialCommandLine(editor)
    void when('isOnline').then(() => new BannerWorker().start())
    await promptUserForTemporaryRecordingCleanup()
  })
  return () => owned.dispose()
}

function when(condition: 'isSignedIn' | 'isOnline'): Promise<void> {
  return new Promise(resolve => {
    const check = () => {
      if (!useSigninStore.getState()[condition]) return
      unsubscribe()
      resolve()
    }
    const unsubscribe = useSigninStore.subscribe(check)
    check()
  })
}

/** Pictures and selected texts would otherwise follow the pointer like files. */
function preventDraggingOfContent(): () => void {
  const prevent = (event: DragEvent) => event.preventDefault()
  document.addEventListener('dragstart', prevent)
  return () => document.removeEventListener('dragstart', prevent)
}
