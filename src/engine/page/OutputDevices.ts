import type { OutputDevice } from '../Fenra'
import type { OutputDeviceList } from '../playback/TimelinePreview'

/** Names for the system's current choice, which appear beside the device itself. */
const ALIASES = ['default', 'communications']

/**
 * The browser tells the devices only later, the application asks at once. So the list is kept, and when the devices
 * change, the page hears of it only once the list is up to date.
 */
export class OutputDevices implements OutputDeviceList {
  private devices: MediaDeviceInfo[] = []
  private isTelling = false

  constructor() {
    const { mediaDevices, permissions } = navigator
    mediaDevices?.addEventListener('devicechange', event => {
      if (this.isTelling) return
      event.stopImmediatePropagation()
      void this.refresh()
    })
    // Without access to the microphone the devices have no names.
    permissions
      ?.query({ name: 'microphone' })
      .then(permission => permission.addEventListener('change', () => void this.refresh()))
      .catch(() => {})
    void this.refresh()
  }

  list(): OutputDevice[] {
    return this.devices.map(({ label }, index) => ({ index, name: label || `Output ${index + 1}` }))
  }

  idOf(index: number): string {
    const device = this.devices[index]
    if (!device) throw new Error(`The output device ${index} is missing.`)
    return device.deviceId
  }

  private async refresh(): Promise<void> {
    const { mediaDevices } = navigator
    const all = (await mediaDevices?.enumerateDevices()) ?? []
    this.devices = all.filter(({ kind, deviceId }) => kind === 'audiooutput' && !ALIASES.includes(deviceId))
    this.isTelling = true
    mediaDevices?.dispatchEvent(new Event('devicechange'))
    this.isTelling = false
  }
}
