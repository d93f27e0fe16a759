/*
 * Runs the operations of `voiceClones.ts` against the clones in memory and, over HTTP, against a
 * service whose replies the tests choose with `answerWith`. Each test first sets
 * `debugUseRealVoiceCloneService`, which decides where its calls go. The store in memory lives as
 * long as the module, so the first test relies on finding it in its initial state.
 */
import { afterAll, expect, test } from 'vitest'
import { Settings } from '../../foundation/settings/Settings'
import { installNodeTestShim } from '../../foundation/testing/nodeTestShim'
import { startVoiceServices } from '../testing/startVoiceServices'
import { createClone, deleteClone, getCloneScript, getCloneStatus, getClones } from './voiceClones'

const shim = installNodeTestShim()
const services = await startVoiceServices()
// The services are closed first, and the shim they were started under is removed after that.
afterAll(() => services.close().then(shim.dispose))

/**
 * It has no type of its own, so the 'audio/wav' expected further down must come from
 * `realCloneService`.
 */
const recording = new Blob(['RIFF'])

test('in memory, a clone is made, counted and deleted', async () => {
  Settings.debugUseRealVoiceCloneService = false
  const { createId } = (await createClone(recording, 1, 'Me'))._unsafeUnwrap()
  expect((await getClones())._unsafeUnwrap()).toMatchObject([{ name: 'Me', status: 'creating' }])
  // The store is already full here, so 409 also shows that the version is checked before the
  // limit.
  expect((await createClone(recording, 2, 'Too'))._unsafeUnwrapErr().status).toBe(409)
  // 'Me' and the ready clone from the constructor have used up the limit.
  expect((await createClone(recording, 1, 'Too'))._unsafeUnwrapErr().status).toBe(422)

  const { voice } = (await getCloneStatus(createId))._unsafeUnwrap()
  // Asking again must give the same voice, not one with a new id.
  expect((await getCloneStatus(createId))._unsafeUnwrap()).toMatchObject({ status: 'ready', voice })
  expect((await getClones())._unsafeUnwrap()).toEqual([])
  expect((await deleteClone(voice!.voiceId)).isOk()).toBe(true)
  // Deleting by voice id removed the whole record, so its create id is unknown as well.
  expect((await deleteClone(createId))._unsafeUnwrapErr().status).toBe(404)
})

test('the service on this computer says that it can’t clone', async () => {
  Settings.debugUseRealVoiceCloneService = true
  // Without a handler the service gives its own answer, which must reach the caller as an `err`
  // with its status.
  services.answerWith()
  const asked = [
    getCloneScript(),
    createClone(recording, 1, 'Me'),
    getCloneStatus('a'),
    getClones(),
    deleteClone('a'),
  ]
  for (const result of await Promise.all(asked)) {
    expect(result._unsafeUnwrapErr()).toMatchObject({ type: 'ServiceUnavailable', status: 503 })
  }
})

test('a service that can gets the form and the id as they are', async () => {
  Settings.debugUseRealVoiceCloneService = true
  services.answerWith(async call => {
    if (call.req.method === 'GET')
      return call.json({ createId: call.req.param('id'), name: 'Me?', status: 'ready', voice: {} })
    const { recording, version, name } = await call.req.parseBody()
    // The form's three fields come back as the create id, so one string checks them all. Its
    // slash, spaces and question mark must then survive the path of the status request.
    return call.json({ createId: [(recording as File).type, version, name].join(' ') })
  })
  const { createId } = (await createClone(recording, 3, 'Me?'))._unsafeUnwrap()
  // The empty voice isn't listable and becomes undefined, which `toEqual` treats like a missing
  // member.
  expect((await getCloneStatus(createId))._unsafeUnwrap()).toEqual({
    createId: 'audio/wav 3 Me?',
    name: 'Me?',
    status: 'ready',
    provider: 'elevenlabs',
  })
})

// Each row holds the call, the service's answer and the expected value, where undefined stands for
// a failure. The last row succeeds with an empty list, because only its entries are bad.
test.each([
  [getCloneScript, { version: 1 }, undefined],
  [getCloneScript, { version: 1, script: ['Read', { text: 'this' }] }, undefined],
  [() => getCloneStatus('a'), { createId: 'a', name: {}, status: 'ready' }, undefined],
  [getClones, { clones: [] }, undefined],
  [getClones, [null, { createId: 'a', name: {}, status: 'ready' }], []],
])('of an answer %#, only what can be drawn is taken', async (ask, answer, expected) => {
  Settings.debugUseRealVoiceCloneService = true
  services.answerWith(call => call.json(answer))
  expect((await ask()).unwrapOr(undefined)).toEqual(expected)
})
