export const numberOfColorChannelsInVideo = 4

/** Turns a frame's blue-first pixels into red-first ones, or back, in place: this runs on every frame. */
export function swapRedBlueChannels(width: number, height: number, pixels: Uint8Array | Uint8ClampedArray) {
  const end = width * height * numberOfColorChannelsInVideo
  for (let pixel = 0; pixel < end; pixel += numberOfColorChannelsInVideo) {
    const first = pixels[pixel]!
    pixels[pixel] = pixels[pixel + 2]!
    pixels[pixel + 2] = first
  }
}
