import type { ExportOrder } from '../export/ExportOrder'
import type { MediaInfo } from '../media/MediaLibrary'

/** All that a page asks of its media host, which runs where files can be read and programs started. */
export interface MediaRequests {
  probe(path: string): VersionedMediaInfo
  /** Decoding begins at once. The number names the sound until it is closed. */
  openSound(path: string, sampleRate: number): number
  closeSound(sound: number): void
  fileMoved(path: string, newPath: string): void
  /** `count` samples from `first` on, as one channel. Waits until they are decoded. */
  readSamples(sound: number, first: number, count: number): Float32Array<ArrayBuffer>
  startExport(order: ExportOrder): number
  /** Only asked until the export is over; then its number is forgotten. */
  watchExport(running: number): { progress: number; error: string; isOver: boolean }
  cancelExport(running: number): void
  transcodeToWAV(source: string, destination: string, sampleRate: number): boolean
  replaceFile(path: string, content: Uint8Array): void
}

export interface VersionedMediaInfo extends MediaInfo {
  /** Another one when the file was written anew. */
  readonly version: string
}

export type MediaRequestName = keyof MediaRequests

/** How the page reaches its host. Typed arrays must arrive as such, and errors with their message. */
export interface MediaTransport {
  /** Returns with the answer; the page stands still until then. */
  askNow<Name extends MediaRequestName>(
    name: Name,
    ...args: Parameters<MediaRequests[Name]>
  ): ReturnType<MediaRequests[Name]>
  ask<Name extends MediaRequestName>(
    name: Name,
    ...args: Parameters<MediaRequests[Name]>
  ): Promise<ReturnType<MediaRequests[Name]>>
  /**
   * The full address, ending in a slash, under which `fetch` gets bytes from the host: in the page and in its workers,
   * which don't have this object.
   */
  readonly address: string
}

/** Samples are fetched in blocks of this many, each channel after the other; the last one ends in zeros. */
export const SAMPLES_PER_FETCH = 2 ** 16

/** The paths under the address. Both are answered once the sound is decoded that far. */
export const bytePaths = {
  samples: (sound: number, block: number) => `samples/${sound}/${block}`,
  /** The lowest level of the sound's pyramid. */
  extremes: (sound: number) => `extremes/${sound}`,
}
