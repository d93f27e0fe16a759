/**
 * Types the calls that run RNNoise on its own heap: addresses count bytes, while `HEAPF32` is
 * indexed in floats, four bytes each.
 */
declare module '@jitsi/rnnoise-wasm/dist/rnnoise-sync.js' {
  export interface RnnoiseModule {
    /** Is replaced whenever the memory grows. */
    readonly HEAPF32: Float32Array
    _malloc(bytes: number): number
    _free(address: number): void
    _rnnoise_create(model: 0): number
    _rnnoise_destroy(state: number): void
    _rnnoise_process_frame(state: number, output: number, input: number): number
  }

  export default function createModule(): RnnoiseModule
}
