import { expect, test } from 'vitest'
import { strings } from '../../resources/strings'
import { InputDeviceManager } from './InputDeviceManager'

const { deviceRemoved, noDeviceAvailable } = strings.errorMessage
const input = (deviceId: string, groupId: string) => ({
  deviceId,
  groupId,
  kind: 'audioinput' as const,
  label: deviceId,
})
const devices = [input('default', 'A'), input('communications', 'B'), input('one', 'B'), input('two', 'A')]

test.each([
  [null, 'two', null],
  ['one', 'one', null],
  ['gone', 'two', deviceRemoved],
])('after %s it chooses %s', (previous, chosen, warning) => {
  const update = new InputDeviceManager().updateDevices(devices, previous, true)
  expect(update).toEqual([{ one: 'one', two: 'two' }, chosen, warning])
})

test('it tells once that the last microphone has gone', () => {
  const manager = new InputDeviceManager()
  expect(manager.updateDevices([], 'one', true)).toEqual([{}, null, noDeviceAvailable])
  expect(manager.updateDevices([], null, true)).toEqual([{}, null, null])
})
