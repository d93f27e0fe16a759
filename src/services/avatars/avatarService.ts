import { randomBytes } from 'node:crypto'
import { createReadStream } from 'node:fs'
import { rm, stat } from 'node:fs/promises'
import { Readable } from 'node:stream'
import {
  type AvatarGenerationResponse,
  type AvatarVideoStatus,
  avatarPaths,
  subscribeToAvatarGeneration,
} from '../../protocols/avatars'
import { addHub } from '../frame/addHub'
import { receiveForm } from '../frame/bodies'
import { isSameSecret } from '../frame/isSameSecret'
import { Refusal } from '../frame/Refusal'
import type { Service } from '../frame/Service'
import { addActorRoutes } from './addActorRoutes'
import { Generations } from './Generations'
import { readVideoOrder } from './readVideoOrder'

const VIDEOS = '/avatar-media/videos'
/** Five minutes of one channel at 48 kHz take 29 MB. */
const MOST_BYTES = 2 ** 26

const statuses = { unordered: 'Pending', running: 'Pending', completed: 'Completed', failed: 'Failure' }

/** Cartoons whose mouths follow the loudness of a sound. They are drawn in `drawing`, and filmed in `video`. */
export const avatarService: Service = (routes, context) => {
  const { origin, workFolder, onEnd } = context
  const generations = new Generations(workFolder)
  onEnd(() => generations.forgetAll())

  addActorRoutes(routes, context)

  addHub(routes, avatarPaths.hub, client => ({
    [subscribeToAvatarGeneration]: id => generations.find(id).subscribe(client),
  }))

  // Before the route of a video's status, which would take its last word for an id.
  routes.get(avatarPaths.requestId, call => call.json({ requestId: generations.create().id }))

  routes.post(
    avatarPaths.generate,
    async call => {
      const form = await receiveForm(call, workFolder)
      try {
        const order = readVideoOrder(form)
        const requestId = form.fields.get('RequestId')
        const generation = requestId ? generations.find(requestId) : generations.create()
        generations.start(generation, order)
        return call.json({
          id: generation.id,
          status: statuses[generation.state],
          estimatedCompleteDate: new Date(Date.now() + estimateMilliseconds(order)).toISOString(),
          traceParent: `00-${randomBytes(16).toString('hex')}-${randomBytes(8).toString('hex')}-00`,
        } satisfies AvatarGenerationResponse)
      } catch (error) {
        for (const { path } of form.files.values()) await rm(path, { force: true })
        throw error
      }
    },
    { maxBytes: MOST_BYTES },
  )

  routes.get(avatarPaths.video(':id'), call => {
    const { id, key, state, format } = generations.find(call.req.param('id'))
    const videoUrl =
      state === 'completed' ? `${origin}${VIDEOS}/${id}/avatar.${format}?key=${key}` : undefined
    return call.json({ status: statuses[state], videoUrl } satisfies AvatarVideoStatus)
  })

  routes.post(avatarPaths.cancel(':id'), async call => {
    await generations.forget(call.req.param('id')!)
    return call.body(null, 204)
  })

  routes.get(
    `${VIDEOS}/:id/:name`,
    async call => {
      const { id, key, state, format, file } = generations.find(call.req.param('id'))
      if (state !== 'completed' || !isSameSecret(call.req.query('key'), key)) {
        throw new Refusal(404, 'There is no such generation.')
      }
      const { size } = await stat(file)
      // It holds a person's voice, and nobody fetches it twice.
      const video = createReadStream(file).once('end', () => generations.forget(id))
      const headers = { 'Content-Type': `video/${format}`, 'Content-Length': `${size}` }
      return call.body(Readable.toWeb(video) as ReadableStream, 200, headers)
    },
    { access: 'anyone' },
  )
}

/** On the slow side: a client's bar never falls behind this estimate, but jumps ahead when the real progress does. */
function estimateMilliseconds({ seconds, framing, format }: ReturnType<typeof readVideoOrder>): number {
  const megapixels = (framing.width * framing.height) / 1e6
  return 3000 + seconds * (50 + megapixels * (format === 'mp4' ? 150 : 400))
}
