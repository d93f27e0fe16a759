import { Settings } from './Settings'

/** For the user's own choice, which may be the very one that has only stood in for another. */
export function chooseMicrophone(id: string): void {
  Settings.inputDeviceId = id
  Settings.missingMicrophone = null
}
