import { readdirSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { format } from 'node:util'
import { err } from 'neverthrow'
import { expect, onTestFinished, test, vi } from 'vitest'
import { avatarPaths } from '../../../../protocols/avatars'
import type { Call } from '../../../../services/frame/Service'
import { auth_service_default } from '../../../foundation/cloud/signIn/authService'
import { neverCanceled } from '../../../foundation/tasks/cancellation'
import { installNodeTestShim } from '../../../foundation/testing/nodeTestShim'
import { saveAudioSamplesToBlob } from '../../../model/project/sound/waveFile'
import { getUiOptionsState } from '../../../stores/useUiOptionsStore'
import { startAvatarServices } from '../testing/startAvatarServices'
import { generateAvatar } from './generateAvatar'

const VIDEO = '/avatar-media/videos/:id/:name'
const STATUS = avatarPaths.video(':id')
const NEGOTIATE = `${avatarPaths.hub}/negotiate`

async function start() {
  vi.stubGlobal('requestAnimationFrame', (callback: () => void) => setTimeout(callback, 16))
  vi.stubGlobal('cancelAnimationFrame', clearTimeout)
  const shim = installNodeTestShim()
  onTestFinished(shim.dispose)
  const services = await startAvatarServices()
  const order = {
    actor: services.actors[0],
    options: { provider: 'did', outputResolution: '_480' },
    audioFile: saveAudioSamplesToBlob(new Float32Array(3000), 16_000),
    wholeSeconds: 0,
    transparent: false,
  }
  return {
    ...services,
    generate: (token = neverCanceled) => generateAvatar(order, token),
    listDownloads: () => readdirSync(join(shim.folder, 'temp')),
  }
}

const refuseWith = (status: 403 | 404 | 413 | 429) => (call: Call) => call.body(null, status)
const answerWith = (body: object) => (call: Call) => call.json(body)
const accept = answerWith({ id: 'a', estimatedCompleteDate: '2000-01-01', traceParent: 'trace' })

test('the video arrives in the temporary folder, where only its user can read it; the service keeps nothing, and the log no key', async () => {
  const { generate, listDownloads, workFolder, sockets } = await start()
  const log = vi.spyOn(console, 'info')
  const file = (await generate())._unsafeUnwrap()
  expect(file).toMatch(/temp.[\da-f-]{36}\.mp4$/)
  if (process.platform !== 'win32') expect(statSync(file).mode & 0o777).toBe(0o600)
  expect(listDownloads()).toHaveLength(1)
  expect(log).toHaveBeenCalledWith(expect.stringMatching(/^Video generated at: http[^?]+mp4$/))
  await expect.poll(() => readdirSync(workFolder)).toEqual([])
  await expect.poll(() => sockets[0].readyState).toBe(sockets[0].CLOSED)
})

test.each([
  [avatarPaths.requestId, 'banned', refuseWith(403)],
  [avatarPaths.requestId, 'unknown', answerWith({})],
  [NEGOTIATE, 'unknown', refuseWith(404)],
  [avatarPaths.generate, 'unknown', refuseWith(403)],
  [avatarPaths.generate, 'payloadTooLarge', refuseWith(413)],
  [avatarPaths.generate, 'rateLimited', refuseWith(429)],
  [avatarPaths.generate, 'unknown', answerWith({ id: 'a', status: 'Failure' })],
  [avatarPaths.generate, 'unknown', answerWith({})],
  [STATUS, 'unknown', answerWith({ status: 'Pondering' })],
  [VIDEO, 'unknown', refuseWith(404)],
])('%s ends it as %s (%#)', async (path, error, answer) => {
  const services = await start()
  const log = vi.spyOn(console, 'error')
  services.answerWith(path, answer)
  expect(await services.generate()).toEqual(err(error))
  expect(services.listDownloads()).toEqual([])
  expect(format(...log.mock.calls.flat())).not.toContain('key=')
})

test.each([
  { type: 1, target: 'VideoFailed', arguments: [{ ErrorMessage: 'No' }] },
  { type: 1, target: 'VideoCompleted', arguments: [{}] },
  { type: 7, allowReconnect: false },
])('the wait ends when the hub says %j', async message => {
  const services = await start()
  services.answerWith(avatarPaths.generate, call => {
    services.sockets[0].send(`${JSON.stringify(message)}\x1e`)
    return accept(call)
  })
  expect(await services.generate()).toEqual(err('unknown'))
})

test('a video that is finished while the connection is down still arrives', async () => {
  const { generate, hold, sockets, workFolder, fetch } = await start()
  const order = hold(avatarPaths.generate)
  const generating = generate()
  await order.arrived
  // The video's file is named after its id.
  const getStatus = async () =>
    (await (await fetch(avatarPaths.video(readdirSync(workFolder)[0]))).json()).status
  const reconnect = hold(NEGOTIATE)
  sockets[0].terminate()
  await reconnect.arrived
  order.release()
  await expect.poll(getStatus).toBe('Completed')
  reconnect.release()
  expect((await generating).isOk()).toBe(true)
  expect(sockets).toHaveLength(2)
})

test('a video that the service has lost, as when it dies, is made anew', async () => {
  const { answerWith, generate, sockets, fetch } = await start()
  answerWith(avatarPaths.generate, async (call, answerReally) => {
    if (sockets.length > 1) return answerReally()
    const id = String((await call.req.formData()).get('RequestId'))
    await fetch(avatarPaths.cancel(id), { method: 'POST' })
    sockets[0].terminate()
    return accept(call)
  })
  expect((await generate()).isOk()).toBe(true)
})

test('a hub that refuses the token is tried again with a new one', async () => {
  const services = await start()
  const refresh = vi.spyOn(auth_service_default, 'refreshTokens')
  services.answerWith(NEGOTIATE, (call, answerReally) =>
    refresh.mock.calls.length ? answerReally() : call.body(null, 401),
  )
  expect((await services.generate()).isOk()).toBe(true)
})

test.each([avatarPaths.requestId, NEGOTIATE, avatarPaths.generate, STATUS, VIDEO])(
  'one that is cancelled at %s leaves nothing, and leaves the next alone',
  async path => {
    const { generate, hold, listDownloads, workFolder } = await start()
    const canceling = new AbortController()
    const step = hold(path)
    const first = generate(canceling.signal)
    await step.arrived
    canceling.abort()
    expect(await first).toEqual(err('canceled'))

    const order = hold(avatarPaths.generate)
    const second = generate()
    await order.arrived
    step.release()
    await expect.poll(() => readdirSync(workFolder)).toEqual([])
    expect(getUiOptionsState().progressState.modal).toMatchObject({ isVisible: true, value: null })
    order.release()
    expect((await second).isOk()).toBe(true)
    expect(listDownloads()).toHaveLength(1)
    await expect.poll(() => readdirSync(workFolder)).toEqual([])
  },
)
