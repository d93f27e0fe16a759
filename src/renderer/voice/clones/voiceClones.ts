// The operations on voice clones, with the failures that the debug menu can switch on.
import { err } from 'neverthrow'
import { Settings } from '../../foundation/settings/Settings'
import { MockCloneService } from './MockCloneService'
import { realCloneService } from './realCloneService'
import { cloneErrors, type VoiceCloneService } from './VoiceCloneService'

/**
 * One instance serves the whole module, so its clones outlast a switch to the real service and
 * back.
 */
const mockCloneService = new MockCloneService()

/**
 * The setting is read at every call, so a change takes effect with the next operation.
 */
export const isCloneServiceMocked = () => !Settings.debugUseRealVoiceCloneService
export const getCloneService = (): VoiceCloneService =>
  isCloneServiceMocked() ? mockCloneService : realCloneService
/**
 * Doesn't look at the setting: it returns the clones in memory even while the real service is
 * chosen.
 */
export const getMockReadyCloneVoices = () => mockCloneService.getReadyVoices()

export const getCloneScript: VoiceCloneService['getCloneScript'] = async () =>
  Settings.debugVoiceCloneScriptLoadFailure ? err(cloneErrors.noScript) : getCloneService().getCloneScript()

export const createClone: VoiceCloneService['createClone'] = async (recording, scriptVersion, name) => {
  // These failures are returned before a service is reached, so nothing is stored or sent. If
  // several are switched on, the first one here wins.
  if (Settings.debugVoiceCloneScriptChanged) return err(cloneErrors.scriptChanged)
  if (Settings.debugVoiceCloneLimitExceeded) return err(cloneErrors.limitReached)
  if (Settings.debugVoiceCloneSubmissionFailure) return err(cloneErrors.notCreated)
  return getCloneService().createClone(recording, scriptVersion, name)
}

export const getCloneStatus = (createId: string) => getCloneService().getCloneStatus(createId)
export const getClones = () => getCloneService().getClones()
export const deleteClone = (id: string) => getCloneService().deleteClone(id)
