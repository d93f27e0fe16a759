import type { Page } from 'playwright-core'

interface Heard {
  samples: number[]
  rate: number
}

declare global {
  interface Window {
    speakers: Heard
    MediaStreamTrackProcessor: new (options: {
      track: MediaStreamTrack
      maxBufferSize: number
    }) => {
      readable: AsyncIterable<AudioData>
    }
  }
}

/** Taps what the players of projects that are opened from now on send to the speakers, without the long silences. */
export async function listen(page: Page): Promise<() => Promise<Heard>> {
  await page.evaluate(() => {
    window.speakers = { samples: [], rate: 0 }
    const tap = async (node: AudioWorkletNode) => {
      const wire = (node.context as AudioContext).createMediaStreamDestination()
      node.connect(wire)
      const [track] = wire.stream.getAudioTracks()
      // It queues what comes while the page is busy.
      for await (const block of new window.MediaStreamTrackProcessor({ track, maxBufferSize: 60_000 })
        .readable) {
        const samples = new Float32Array(block.numberOfFrames)
        block.copyTo(samples, { planeIndex: 0, format: 'f32-planar' })
        window.speakers.rate = block.sampleRate
        block.close()
        if (samples.some(Boolean)) window.speakers.samples.push(...samples)
      }
    }
    window.AudioWorkletNode = class extends AudioWorkletNode {
      constructor(...args: ConstructorParameters<typeof AudioWorkletNode>) {
        super(...args)
        if (args[1] === 'player') void tap(this)
      }
    }
  })
  // As text, which crosses many times faster than a list of numbers.
  return async () => JSON.parse(await page.evaluate(() => JSON.stringify(window.speakers)))
}
