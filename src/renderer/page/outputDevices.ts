import type { OutputDevice } from '../../engine/Fenra'
import { useProjectStore } from '../editor/useProjectStore'
import { sendLocalCommand } from '../foundation/commands/commandBus'
import { channelFeatures } from '../foundation/settings/featureSwitches'
import { Settings } from '../foundation/settings/Settings'
import { Owner } from '../foundation/tasks/Owner'
import { getUiOptionsState, useUiOptionsStore } from '../stores/useUiOptionsStore'

/** Keeps the menu of output devices true, and the player on the chosen one. Returns what ends that. */
export function watchOutputDevices(getDevices: () => OutputDevice[]): () => void {
  if (!channelFeatures.changeOutputDevices) {
    Settings.outputDevices = {}
    return () => {}
  }

  let isListDue = false
  function listIfDue() {
    // The device can't be changed under running playback.
    if (!isListDue || getUiOptionsState().isPlaying) return
    isListDue = false
    const { names, chosenIndex } = getDevicesFromFenra(getDevices)
    Settings.outputDevices = names
    sendLocalCommand('setOutputDevice', chosenIndex)
  }
  async function requestList() {
    // The engine has asked before us. Listed sooner, the chosen device would seem gone, and the choice be forgotten.
    await navigator.mediaDevices.enumerateDevices()
    isListDue = true
    listIfDue()
  }

  const owned = new Owner()
  navigator.mediaDevices.addEventListener('devicechange', requestList)
  owned.add(() => navigator.mediaDevices.removeEventListener('devicechange', requestList))
  owned.add(useUiOptionsStore.subscribe(listIfDue))
  // Every project has a player of its own, which starts on the system's device.
  owned.add(
    useProjectStore.subscribe((state, previous) => state.project !== previous.project && requestList()),
  )
  void requestList()
  return () => owned.dispose()
}

/** Indexes shift when devices come and go, so the chosen one is found again by its name. */
function getDevicesFromFenra(getDevices: () => OutputDevice[]) {
  const { outputDeviceIndex, outputDevices } = Settings
  const chosenName = outputDeviceIndex === null ? undefined : outputDevices[outputDeviceIndex]
  const named = getDevices().map(({ index, name }) => [index, sanitizeOutputDeviceName(name)] as const)
  return {
    names: Object.fromEntries(named),
    chosenIndex: named.findLast(([, name]) => name === chosenName)?.[0] ?? null,
  }
}

/** Without what Windows adds: the driver of a Bluetooth headset, and brackets with nothing in them. */
export function sanitizeOutputDeviceName(name: string): string {
  const handsFree = /^(.+?)\s?\(.*bthhfenum\.sys.*\((.+)\)\)/s.exec(name)
  if (handsFree) return `${handsFree[1]} (${handsFree[2]})`
  return /(.+?)\s?\(\)/.exec(name)?.[1] ?? name
}
