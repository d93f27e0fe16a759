/*
 * Runs the deletion of a voice clone against mock voice services, through three attempts on the
 * same clone: the user cancels, the service fails, and both agree. The attempts share the provider
 * cache and one mocked deleteRecords, so their order matters: the first two must leave everything
 * in place for the last one to remove.
 */
import { afterAll, expect, test, vi } from 'vitest'
import { dialogSlot, onCloseInputDialog } from '../../../../foundation/dialogs/inWindowDialogs'
import { channelFeatures } from '../../../../foundation/settings/featureSwitches'
import { Settings } from '../../../../foundation/settings/Settings'
import { installNodeTestShim } from '../../../../foundation/testing/nodeTestShim'
import { ensureProviderVoicesAreCached, getProviderVoice } from '../../../../voice/lists/providerVoiceCache'
import { startVoiceServices } from '../../../../voice/testing/startVoiceServices'
import { askAndDeleteVoice } from './askAndDeleteVoice'

const shim = installNodeTestShim()
const services = await startVoiceServices()
// The services close before the shim is disposed of, the reverse of the order in which they were
// set up.
afterAll(() => services.close().then(shim.dispose))

test('a clone takes its custom voices with it, but only when the user and the service agree', async () => {
  channelFeatures.voiceCloning = true
  await ensureProviderVoicesAreCached('elevenlabs')
  const findClone = () => getProviderVoice('elevenlabs', 'mock-clone-1')
  const clone = findClone()._unsafeUnwrap()
  // Records 0 and 2 are made from the clone and record 1 from another voice, which is why the
  // question must speak of 2 saved voices and record 1 must survive.
  const records = [clone.id, 'another', clone.id].map((voiceId, index) => ({
    storeId: `${index}`,
    label: 'Mine',
    voiceId,
    providerConfig: { provider: clone.provider },
  }))
  const deleteRecords = vi.fn()
  // The deletion is started without awaiting it, because it can't settle until its dialog is
  // answered. Polling waits for that dialog, then the given button closes it.
  const deleteAnswering = async (button: string) => {
    const deleting = askAndDeleteVoice(clone, { records, deleteRecords })
    await expect
      .poll(() => dialogSlot.getState())
      .toMatchObject({ show: true, subtitle: expect.stringContaining('2 saved voices') })
    onCloseInputDialog(button, false)
    return deleting
  }

  expect(await deleteAnswering('cancel')).toBe(false)
  // The real service answers 503.
  Settings.debugUseRealVoiceCloneService = true
  // Prepares the answer to the native error dialog, which the failed deletion waits for.
  shim.dialogs.answerNext(undefined)
  expect(await deleteAnswering('ok')).toBe(false)
  // An exact count: the cancelled attempt before it showed no error dialog.
  expect(shim.dialogs.shown).toMatchObject([{ title: 'Unable to Delete Voice Clone' }])
  expect([findClone().isOk(), deleteRecords.mock.calls]).toEqual([true, []])

  Settings.debugUseRealVoiceCloneService = false
  expect(await deleteAnswering('ok')).toBe(true)
  // One call with one argument, the array of the two matching records.
  expect([findClone().isOk(), deleteRecords.mock.calls]).toEqual([false, [[[records[0], records[2]]]]])
})
