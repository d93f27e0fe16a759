/*
 * Keeps voice clones in a map in memory, keyed by their create id, and answers with the Results
 * and `cloneErrors` of the clone service interface. `createClone` enters a record as 'creating',
 * and the first `getCloneStatus` for it makes it 'ready' and gives it a voice. From then on it is
 * found through `getReadyVoices` and no longer through `getClones`. No timer moves a record on:
 * one that nobody asks about stays 'creating'.
 */
import { err, ok } from 'neverthrow'
import type { ServiceVoice, VoiceCloneScript } from '../../../protocols/generativeAudio'
import { maxVoiceClonesPerUser } from '../../foundation/constants'
import {
  cloneErrors,
  DEFAULT_TTS_CLONE_PROVIDER as provider,
  type VoiceCloneRecord,
  type VoiceCloneService,
} from './VoiceCloneService'

/**
 * `createClone` compares the caller's script version with this one, so anything but 1 is answered
 * with `scriptChanged`.
 */
export const mockCloneScript: VoiceCloneScript = {
  version: 1,
  script: [
    'A good tutorial begins long before you press record. Decide what your viewers should be able to do at the end, and write that down in one sentence. Then list the steps that lead there, and leave out everything else.',
    'When you narrate, imagine one person sitting beside you. Speak a little more slowly than usual, and say what you are about to do before you do it. If you stumble, take a breath and start the sentence again.',
    'Finish by showing the result and repeating the most important steps. Watch the whole video once as if you were new to the subject. Would you know what to try next? If so, you are ready to share it.',
  ],
}

/** Goes through the steps of cloning without a service. It makes no voice: the recording isn't used, or kept. */
export class MockCloneService implements VoiceCloneService {
  private readonly records = new Map<string, VoiceCloneRecord>()
  private idCount = 0

  /**
   * There is one ready clone from the start. It takes up a place in the limit, but `getClones`
   * leaves it out.
   */
  constructor() {
    const [createId, name] = ['mock-create-1', 'Voice clone test']
    const voice = createVoice('mock-clone-1', name)
    this.records.set(createId, { createId, name, provider, status: 'ready', voice })
  }

  async getCloneScript() {
    return ok(mockCloneScript)
  }

  async createClone(_recording: Blob, scriptVersion: number, name: string) {
    // The version is checked before the limit, so an outdated script is reported as such even when
    // there is no room left.
    if (scriptVersion !== mockCloneScript.version) return err(cloneErrors.scriptChanged)
    // Ready records count too. With a maximum of 2, the one from the constructor and one more fill
    // it.
    if (this.records.size >= maxVoiceClonesPerUser) return err(cloneErrors.limitReached)
    const createId = this.createId('mock-create')
    this.records.set(createId, { createId, name, provider, status: 'creating' })
    return ok({ createId })
  }

  /** A clone is ready as soon as it is asked for. */
  async getCloneStatus(createId: string) {
    const record = this.records.get(createId)
    if (!record) return err(cloneErrors.notFound)
    // A ready record is returned unchanged, so its voice keeps the id it got the first time.
    if (record.status !== 'creating') return ok(record)
    const ready = { ...record, status: 'ready', voice: createVoice(this.createId('mock-clone'), record.name) }
    this.records.set(createId, ready)
    return ok(ready)
  }

  /** Without the ready ones, which are listed among the voices. */
  async getClones() {
    return ok([...this.records.values()].filter(({ status }) => status !== 'ready'))
  }

  async deleteClone(id: string) {
    // The map knows only create ids, so a voice id has to be searched for. A record that is still
    // 'creating' has no voice and matches by its create id alone.
    const record = [...this.records.values()].find(
      ({ createId, voice }) => createId === id || voice?.voiceId === id,
    )
    if (!record) return err(cloneErrors.notFound)
    this.records.delete(record.createId)
    return ok(true as const)
  }

  getReadyVoices(): ServiceVoice[] {
    return [...this.records.values()].flatMap(({ voice }) => voice ?? [])
  }

  private createId(prefix: string) {
    // Both prefixes share the counter, which keeps ids apart that are made within the same
    // millisecond.
    return `${prefix}-${Date.now()}-${this.idCount++}`
  }
}

/**
 * This constant is set only after the class is defined, so an instance can't be constructed
 * further up in this module.
 */
const createVoice = (voiceId: string, name: string): ServiceVoice => ({
  voiceId,
  name,
  category: 'cloned',
  labels: { gender: 'neutral' },
  supportedLanguages: [{ language: 'en' }],
  featuredLanguages: [],
})
