import { randomUUID } from 'node:crypto'
import { type ActorList, type AvatarActor, avatarPaths } from '../../protocols/avatars'
import { isSameSecret } from '../frame/isSameSecret'
import { Refusal } from '../frame/Refusal'
import type { Call, Service } from '../frame/Service'
import { idOf } from '../generativeAudio/voices'
import type { Character } from './drawing/Character'
import { characters } from './drawing/characters'
import { drawCharacter } from './drawing/drawCharacter'
import { DEFAULT_BACKGROUND } from './readVideoOrder'

const PROVIDER = 'did'
const HEADSHOTS = '/avatar-media/headshots'
const PREVIEWS = '/avatar-media/previews'

/** Twice the size at which the application shows an actor. */
const framing = { width: 486, height: 308, background: DEFAULT_BACKGROUND }

/** The list of actors, and their headshots and previews. A video element sends no token, so those are under a key. */
export const addActorRoutes: Service = (routes, { origin, workFolder, onEnd }) => {
  const key = randomUUID()
  const previews = new Map<Character, Promise<Buffer<ArrayBuffer>>>()
  const ending = new AbortController()
  onEnd(() => {
    ending.abort()
    return Promise.allSettled(previews.values())
  })

  const describe = ({ id, name, gender, voice }: Character): AvatarActor => ({
    id,
    name,
    provider: PROVIDER,
    headshotImagePath: `${origin}${HEADSHOTS}/${id}?key=${key}`,
    previewVideoPath: `${origin}${PREVIEWS}/${id}?key=${key}`,
    attributes: { version: 'v4', gender },
    voice: {
      voiceProvider: 'elevenlabs',
      voiceId: idOf('elevenLabs', { synthesizer: 'flite', key: voice.key }),
    },
  })

  function findCharacter(call: Call): Character {
    const character = characters.find(({ id }) => id === call.req.param('actor'))
    if (character && isSameSecret(call.req.query('key'), key)) return character
    throw new Refusal(404, 'No such address.')
  }

  function getPreview(character: Character) {
    const known = previews.get(character)
    if (known) return known
    const preview = import('./video/renderPreview').then(({ renderPreview }) =>
      renderPreview(character, framing, workFolder, ending.signal),
    )
    previews.set(character, preview)
    preview.catch(() => previews.delete(character))
    return preview
  }

  /** A player gives up on a video that takes three seconds to begin, as one made only then may. */
  async function preparePreviews() {
    for (const character of characters) {
      // A failure is met again, and told, when the preview is asked for.
      if (!ending.signal.aborted) await getPreview(character).catch(() => {})
    }
  }

  routes.get(avatarPaths.actors, call => {
    const isAskedFor = call.req.queries('providers')?.includes(PROVIDER) ?? true
    return call.json({
      items: isAskedFor ? characters.map(describe) : [],
      providerStatuses: [{ provider: PROVIDER, status: 'Available' }],
    } satisfies ActorList)
  })

  routes.get(
    `${HEADSHOTS}/:actor`,
    call => {
      const picture = drawCharacter(findCharacter(call), { mouth: 0, blinks: false }, framing)
      if (previews.size === 0) void preparePreviews()
      return call.body(picture, 200, { 'Content-Type': 'image/svg+xml' })
    },
    { access: 'anyone' },
  )

  routes.get(
    `${PREVIEWS}/:actor`,
    async call => call.body(await getPreview(findCharacter(call)), 200, { 'Content-Type': 'video/mp4' }),
    { access: 'anyone' },
  )
}
