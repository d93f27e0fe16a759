/*
 * Drives a `CloneCreation` from its first step to a submitted clone, with a plugged-in test
 * microphone, fake timers and spies for the host's functions. `open` builds these for each test
 * and registers the clean-up, and its helpers call the handlers in the order in which the buttons
 * would. The tests then look at the store's state, the calls to the host and whether the
 * microphone was closed again.
 */
import { describe, expect, onTestFinished, test, vi } from 'vitest'
import { getAudioContext } from '../../../foundation/media/audioContext'
import { Settings } from '../../../foundation/settings/Settings'
import { plugInMicrophone } from '../../../recording/testing/plugInMicrophone'
import type { VoiceCloneRecord } from '../../../voice/clones/VoiceCloneService'
import { deleteClone, getCloneService } from '../../../voice/clones/voiceClones'
import { CloneCreation } from './CloneCreation'
import { getWayOut } from './cloneCreationErrors'

/**
 * The mock below repeats the number because `vi.mock` is hoisted above this constant.
 */
const RATE = 12_800

vi.mock(import('../../../foundation/media/audioContext'), () => {
  const context = { sampleRate: 12_800 } as AudioContext
  return { getAudioContext: () => context }
})

vi.mock(import('../../../recording/microphone/microphoneAccess'), () => ({
  requestMicAccess: async () => true,
}))

function open(failedClone: VoiceCloneRecord | null = null) {
  vi.useFakeTimers()
  // Copied before anything is changed, so that the device and any debug switch a test turns on get
  // their old values back.
  const settings = { ...Settings }
  Settings.inputDeviceId = 'default'
  onTestFinished(() => {
    vi.useRealTimers()
    Object.assign(Settings, settings)
  })
  const microphone = plugInMicrophone(getAudioContext())
  const host = {
    failedClone,
    onCancel: vi.fn(),
    onCreateAccepted: vi.fn(),
    onDone: vi.fn(),
    onRefreshClones: vi.fn(),
    onCleanupClone: vi.fn(async () => true),
  }
  const creation = new CloneCreation(host)
  const state = creation.store.getState
  const startRecording = async () => {
    await creation.fetchScriptAndStart()
    creation.handleRecord()
    // Three timeouts of a second each. The async variant also lets promises settle between them,
    // so the microphone can open at the end.
    await vi.advanceTimersByTimeAsync(3000)
  }
  const recordAndSubmit = async (seconds: number) => {
    await startRecording()
    // In the cases where the script or the microphone fails, nothing is listening.
    if (state().step === 'recording') microphone.speak(seconds)
    await creation.handleFinishRecording()
    creation.handleConsentChange()
    // Called twice in the same tick: the first call moves the step to 'submitting' before it
    // waits, so the second one must return without submitting.
    await Promise.all([creation.handleCreateVoiceClone(), creation.handleCreateVoiceClone()])
  }
  return { creation, state, host, microphone, startRecording, recordAndSubmit }
}

describe('making a voice clone', () => {
  // A recording is cut at 180 seconds: 2 s give 44 + 2 * 2 * 12,800 = 51,244 bytes, and 200 s give
  // the 4,608,044 bytes of 180 s.
  test.each([
    [2, 2],
    [200, 180],
  ])('of %i s spoken, %i are submitted, once', async (spoken, kept) => {
    const { creation, host, microphone, recordAndSubmit } = open()
    const submit = vi.spyOn(getCloneService(), 'createClone')
    onTestFinished(() => submit.mockRestore())
    creation.set({ name: 'Ada' })
    await recordAndSubmit(spoken)

    expect(submit.mock.calls.map(([wav]) => wav.size)).toEqual([44 + 2 * kept * RATE])
    expect(microphone.isOpen).toBe(false)
    const [clone] = host.onDone.mock.calls[0]
    expect(clone).toMatchObject({ name: 'Ada', status: 'ready' })
    // The spy lets the call through, so the clone exists and would otherwise outlast the test.
    await deleteClone(clone.createId)
  })

  // The switch stays on when the button is pressed, so fetching the script fails again and ends at
  // 'error'. Closing, for 'clone-limit', leaves the step as it was.
  test.each([
    ['debugVoiceCloneScriptLoadFailure', 'script-fetch', 'error'],
    ['debugVoiceCloneMicrophoneFailure', 'microphone', 'setup'],
    ['debugVoiceCloneRecordingFinishFailure', 'recording-failed', 'instructions'],
    ['debugVoiceCloneSubmissionFailure', 'submission-failed', 'instructions'],
    ['debugVoiceCloneScriptChanged', 'script-mismatch', 'setup'],
    ['debugVoiceCloneLimitExceeded', 'clone-limit', 'error'],
  ] as const)('%s shows "%s", whose button leads to %s', async (setting, error, step) => {
    const { creation, state, host, microphone, recordAndSubmit } = open()
    Settings[setting] = true
    await recordAndSubmit(1)
    expect(state()).toMatchObject({ step: 'error', error })
    expect(microphone.isOpen).toBe(false)
    expect(host.onCreateAccepted).not.toHaveBeenCalled()
    await creation[getWayOut(error).action]()
    expect(state().step).toBe(step)
  })

  test('a microphone that is unplugged half-way gives no recording', async () => {
    const { creation, state, microphone, startRecording } = open()
    await startRecording()
    microphone.speak(1)
    microphone.unplug()
    await creation.handleFinishRecording()
    expect(state().error).toBe('recording-failed')
  })

  test('Cancel while the microphone is being opened leaves it closed', async () => {
    const { creation, microphone, startRecording } = open()
    // Kept so that the microphone still opens after the cancellation. The capture then arrives at
    // a closed creation, which has to abort it itself.
    const openMicrophone = microphone.getUserMedia.getMockImplementation()!
    microphone.getUserMedia.mockImplementation(() => {
      creation.handleCancel()
      return openMicrophone()
    })
    await startRecording()
    expect(microphone.getUserMedia).toHaveBeenCalledOnce()
    expect(microphone.isOpen).toBe(false)
  })

  test('a rejected clone is made again only when it could be deleted', async () => {
    const { creation, state, host } = open({
      createId: 'a',
      name: 'Ada',
      provider: 'elevenlabs',
      status: 'rejected',
    })
    // Only the first deletion fails; the second call falls back to the spy's default, which
    // resolves to true.
    host.onCleanupClone.mockResolvedValueOnce(false)
    await creation.restartCreation()
    expect(state()).toMatchObject({ step: 'error', error: 'recording-rejected', isBusy: false })
    await creation.restartCreation()
    expect(state().step).toBe('setup')
  })
})
