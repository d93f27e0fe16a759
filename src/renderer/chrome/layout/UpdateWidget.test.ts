import { expect, test } from 'vitest'
import type { UpdateType } from '../../stores/useUiOptionsStore'
import { getUpdateMessageByType } from './UpdateWidget'

test.each([
  ['appUpdate', 'Updating Verbolo'],
  ['alignerUpdate', 'Downloading Aligner'],
  ['somethingNew', ''],
])('while %s is on its way, the widget says "%s"', (type, message) => {
  expect(getUpdateMessageByType(type as UpdateType)).toBe(message)
})
