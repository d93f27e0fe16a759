/** Has all lists of audio devices made anew. On Linux the browser doesn't tell of wireless ones that come or go. */
export function lookForDevices(): void {
  navigator.mediaDevices.dispatchEvent(new Event('devicechange'))
}
