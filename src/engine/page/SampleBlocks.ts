import { SAMPLES_PER_FETCH } from './MediaTransport'

const KEPT_BLOCKS = 256

/** Recently read samples of all sounds of the page, up to 64 MB; what was read longest ago goes first. */
export class SampleBlocks {
  private readonly blocks = new Map<string, Float32Array>()

  get(sound: number, block: number): Float32Array | undefined {
    const key = `${sound}/${block}`
    const samples = this.blocks.get(key)
    if (!samples) return undefined
    this.blocks.delete(key)
    this.blocks.set(key, samples)
    return samples
  }

  /** Takes samples from the start of a block on, as many as there are. */
  add(sound: number, firstBlock: number, samples: Float32Array): void {
    for (let start = 0; start < samples.length; start += SAMPLES_PER_FETCH) {
      const block = firstBlock + start / SAMPLES_PER_FETCH
      this.blocks.set(`${sound}/${block}`, samples.slice(start, start + SAMPLES_PER_FETCH))
    }
    for (const key of this.blocks.keys()) {
      if (this.blocks.size <= KEPT_BLOCKS) break
      this.blocks.delete(key)
    }
  }

  removeSound(sound: number): void {
    for (const key of this.blocks.keys()) if (key.startsWith(`${sound}/`)) this.blocks.delete(key)
  }
}
