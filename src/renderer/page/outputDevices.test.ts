import { expect, onTestFinished, test, vi } from 'vitest'
import { ProjectEditor } from '../editor/ProjectEditor'
import { openTestEditor } from '../editor/testing/openTestEditor'
import { channelFeatures } from '../foundation/settings/featureSwitches'
import { Settings } from '../foundation/settings/Settings'
import { sanitizeOutputDeviceName, watchOutputDevices } from './outputDevices'

const headset = 'Headset (System32\\drivers\\bthhfenum.sys,#2;%1 Hands-Free%0\r\n;(My Buds))'

test.each([
  [headset, 'Headset (My Buds)'],
  ['Speakers ()', 'Speakers'],
  ['Speakers () (USB)', 'Speakers'],
  ['Speakers (USB)', 'Speakers (USB)'],
  ['()', '()'],
])('the device %j is called %j', (name, shown) => {
  expect(sanitizeOutputDeviceName(name)).toBe(shown)
})

test('the chosen device is followed through changes of the list and of the project, but not during playback', async () => {
  const { editor, send } = await openTestEditor('one 1 two 1')
  const mediaDevices = Object.assign(new EventTarget(), { enumerateDevices: async () => [] })
  vi.stubGlobal('navigator', { mediaDevices })
  const setDevice = vi.spyOn(editor.playback, 'setOutputDevice').mockImplementation(index => {
    Settings.outputDeviceIndex = index
  })
  channelFeatures.changeOutputDevices = true
  Object.assign(Settings, { outputDeviceIndex: 0, outputDevices: { 0: 'Headset (My Buds)' } })
  let names = ['Speakers', headset]
  onTestFinished(watchOutputDevices(() => names.map((name, index) => ({ index, name }))))
  await expect.poll(() => setDevice.mock.calls).toEqual([[1]])

  const project = (await ProjectEditor.createNewProject(editor.audioContext))._unsafeUnwrap()
  send('play')
  names = ['Speakers']
  mediaDevices.dispatchEvent(new Event('devicechange'))
  await mediaDevices.enumerateDevices()
  expect(Settings.outputDevices).toEqual({ 0: 'Speakers', 1: 'Headset (My Buds)' })
  send('pause')
  await expect.poll(() => setDevice.mock.calls).toEqual([[1], [null]])
  expect(Settings.outputDevices).toEqual({ 0: 'Speakers' })

  Settings.outputDeviceIndex = 0
  editor.setProjectInternal(project, false, true)
  await expect.poll(() => setDevice.mock.lastCall).toEqual([0])
})
