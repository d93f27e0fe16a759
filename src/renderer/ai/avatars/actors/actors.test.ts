import { afterEach, expect, onTestFinished, test } from 'vitest'
import { type AvatarActor, avatarPaths } from '../../../../protocols/avatars'
import { useSigninStore } from '../../../foundation/cloud/signIn/useSigninStore'
import { Settings } from '../../../foundation/settings/Settings'
import { installNodeTestShim } from '../../../foundation/testing/nodeTestShim'
import { ensureProviderVoicesAreCached } from '../../../voice/lists/providerVoiceCache'
import { startAvatarServices } from '../testing/startAvatarServices'
import { filterActorsByProvider, flattenActors, getDefaultActorFiltersForVoice } from './actorFilters'
import { providerOrder } from './avatarProviderConfig'
import { retrieveActors } from './retrieveActors'
import {
  getSelectedActorFromMetadata,
  getSelectedProviderOptionsFromMetadata,
  isSectionAvatarProviderUnsupported,
} from './storedAvatar'

const makeActor = (name: string, version: string, gender?: string, provider = 'did') =>
  ({ id: name, name, provider, previewVideoPath: '', attributes: { version, gender } }) as AvatarActor
const items = [
  makeActor('Anna', 'v3', 'female'),
  makeActor('Zed', 'v4', 'male'),
  makeActor('Joanne', 'v4'),
  makeActor('Other', 'v4', 'male', 'elsewhere'),
  // Services of others may send anything.
  { ...makeActor('Nobody', 'v4'), attributes: undefined as never },
]
const listing = (status: string, provider = 'did') => ({ items, providerStatuses: [{ provider, status }] })

async function serve(answer: object | 403 | 500) {
  onTestFinished(installNodeTestShim().dispose)
  const services = await startAvatarServices()
  services.answerWith(avatarPaths.actors, call =>
    typeof answer === 'number' ? call.body(null, answer) : call.json(answer),
  )
  useSigninStore.setState({ isOnline: true })
}

afterEach(() => {
  Settings.debugAvatarProviderStatusOverrides = {}
})

test.each([
  [listing('Available'), null, 'success'],
  [listing('Deprecated'), null, 'unavailable'],
  [listing('Banned'), null, 'banned'],
  [listing('Banned', 'elsewhere'), null, 'unavailable'],
  [{ ...listing('Available'), items: [] }, null, 'unavailable'],
  [{ ...listing('Available'), items: [null, 'Anna'] }, null, 'unavailable'],
  [{ items }, 'Available', 'success'],
  [403, null, 'banned'],
  [500, 'Available', 'unavailable'],
] as const)(
  'the answer %# and its override decide whether there are actors; offline there are none',
  async (answer, override, status) => {
    await serve(answer)
    Settings.debugAvatarProviderStatusOverrides = { did: override }
    expect((await retrieveActors(providerOrder)).actorRetrievalStatus).toBe(status)
    useSigninStore.setState({ isOnline: false })
    expect((await retrieveActors(providerOrder)).actorRetrievalStatus).toBe('unavailable')
  },
)

test('the newer actors come first, and are found by name and by the gender of a voice', async () => {
  await serve(listing('Available'))
  const { actors } = await retrieveActors(providerOrder)
  const find = (text: string, voiceId?: string) => {
    const filters = getDefaultActorFiltersForVoice({ provider: 'microsoft', params: { voiceId } })
    return flattenActors(filterActorsByProvider(actors, text, filters)).map(({ name }) => name)
  }
  await ensureProviderVoicesAreCached('microsoft')
  expect(find('', 'unknown')).toEqual(['Joanne', 'Zed', 'Anna'])
  expect([find('ANN'), find(' '), find('', 'microsoft-flite-slt')]).toEqual([
    ['Joanne', 'Anna'],
    [],
    ['Anna'],
  ])
})

test("a scene starts with its own last choice, else with a neighbour's", () => {
  const used = (id: string, provider?: string) => ({
    selectedAvatar: { id, name: id },
    shouldRegenerate: false,
    options: provider ? { provider } : undefined,
  })
  expect(getSelectedActorFromMetadata(items, [undefined, used('Zed'), used('Anna')])?.name).toBe('Zed')
  expect(getSelectedActorFromMetadata(items, [used('gone'), used('Zed')])).toBe(null)
  expect(getSelectedProviderOptionsFromMetadata([used('Zed'), undefined, used('Anna', 'did')])).toEqual({
    provider: 'did',
  })
  const isRetired = (provider: string | undefined, status: string) =>
    isSectionAvatarProviderUnsupported(provider, new Map([['did', status]]))
  expect([isRetired('did', 'Available'), isRetired(undefined, 'Deprecated')]).toEqual([false, false])
  expect([isRetired('did', 'Deprecated'), isRetired('pipio', 'Available')]).toEqual([true, true])
})
