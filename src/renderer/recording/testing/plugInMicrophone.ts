import { vi } from 'vitest'
import type { Seconds } from '../../../engine/times'
import type { ToRecorder } from '../../workers/recorder/recorderProtocol'
import { SampleAggregator } from '../../workers/recorder/SampleAggregator'

const BLOCK_SIZE = 128

/**
 * Gives a context what the browser has of a microphone. Behind its nodes runs the real code of the audio thread. With a
 * `trackRate`, the browser can also read the microphone itself, at that rate.
 */
export function plugInMicrophone(audioContext: AudioContext, trackRate?: number) {
  const nodes: WorkletNode[] = []
  const queues: Queue[] = []
  const tracks: { readyState: string; onended?: () => void }[] = []
  let hasSpeakers = true
  const connectable = { connect() {}, disconnect() {} }

  class WorkletNode {
    onprocessorerror: ((event: object) => void) | null = null
    readonly port = {
      onmessage: null as ((event: object) => void) | null,
      postMessage: (data: ToRecorder) => queueMicrotask(() => this.aggregator.receive(data)),
    }
    readonly aggregator = new SampleAggregator(data => queueMicrotask(() => this.port.onmessage?.({ data })))

    constructor() {
      nodes.push(this)
    }
  }

  class Queue {
    private blocks!: ReadableStreamDefaultController<object>
    readonly readable = new ReadableStream<object>({
      start: blocks => {
        this.blocks = blocks
      },
    })

    constructor() {
      queues.push(this)
    }

    /** At a steady level. */
    add(sampleCount: number) {
      for (let rest = sampleCount; rest > 0; rest -= BLOCK_SIZE) {
        const copyTo = (target: Float32Array) => target.fill(0.5)
        this.blocks.enqueue({ numberOfFrames: Math.min(rest, BLOCK_SIZE), copyTo, close() {} })
      }
    }
  }
  vi.stubGlobal('MediaStreamTrackProcessor', trackRate && Queue)

  const getUserMedia = vi.fn(async () => {
    const track = {
      readyState: 'live',
      getSettings: () => ({ sampleRate: trackRate }),
      stop() {
        track.readyState = 'ended'
      },
    }
    tracks.push(track)
    return { getAudioTracks: () => [track] }
  })
  const devices = ['default', 'microphone'].map(deviceId => ({
    kind: 'audioinput',
    deviceId,
    label: deviceId,
  }))
  const mediaDevices = Object.assign(new EventTarget(), {
    getUserMedia,
    enumerateDevices: async () => [...devices],
  })
  vi.stubGlobal('navigator', { mediaDevices })
  vi.stubGlobal('AudioWorkletNode', WorkletNode)
  vi.stubGlobal(
    'GainNode',
    class {
      readonly gain = { value: 1 }
      connect() {}
      disconnect() {}
    },
  )
  Object.assign(audioContext, {
    audioWorklet: { addModule: async () => {} },
    resume: async () => {},
    createMediaStreamSource: (mediaStream: object) => ({ ...connectable, mediaStream }),
  })

  return {
    getUserMedia,
    get isOpen() {
      return tracks.some(track => track.readyState === 'live')
    },
    /** A steady level of a half, into the newest capture. The page hears of it only afterwards. */
    speak(seconds: Seconds) {
      queues.at(-1)?.add(seconds * trackRate!)
      this.play(new Float32Array(seconds * audioContext.sampleRate).fill(0.5))
    },
    /** As `speak`, with a sound of the context's rate. */
    play(sound: Float32Array) {
      if (!hasSpeakers) return
      for (let start = 0; start < sound.length; start += BLOCK_SIZE)
        nodes.at(-1)!.aggregator.process(sound.subarray(start, start + BLOCK_SIZE))
    },
    /** The context rests then, and its worklets hear nothing. */
    pullOutSpeakers() {
      hasSpeakers = false
    },
    breakWorklet: () => nodes.at(-1)!.onprocessorerror!({ message: 'Broken' }),
    unplug() {
      for (const track of tracks) track.onended?.()
    },
    /** As a wireless one that is switched off: the capture goes on, with nothing in it, or another one's sound. */
    disappear: () => void devices.splice(0),
  }
}
