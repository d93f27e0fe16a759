import type { OutputDevice } from '../Fenra'
import type { OutputDeviceList } from '../playback/TimelinePreview'

/** Names for the system's current choice, which appear beside the device itself. */
const ALIASES = ['default', 'communications']

/** The devices that sound can go to, as last seen: the browser tells them only later, the application asks at once. */
export class OutputDevices implements OutputDeviceList {
  private devices: MediaDeviceInfo[] = []
  private readonly refresh = () => void this.look()

  constructor() {
    navigator.mediaDevices?.addEventListener('devicechange', this.refresh)
    this.refresh()
  }

  list(): OutputDevice[] {
    return this.devices.map(({ label }, index) => ({ index, name: label || `Output ${index + 1}` }))
  }

  idOf(index: number): string {
    const device = this.devices[index]
    if (!device) throw new Error(`The output device ${index} is missing.`)
    return device.deviceId
  }

  /** Resolves when the list is up to date. */
  async look(): Promise<void> {
    const all = (await navigator.mediaDevices?.enumerateDevices()) ?? []
    this.devices = all.filter(({ kind, deviceId }) => kind === 'audiooutput' && !ALIASES.includes(deviceId))
  }

  dispose(): void {
    navigator.mediaDevices?.removeEventListener('devicechange', this.refresh)
  }
}
