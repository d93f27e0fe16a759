import type { CanvasColor } from '../Fenra'

/** A picture of nothing but the canvas, in blue, green, red and alpha bytes. */
export function fillWithCanvas({ r, g, b, a }: CanvasColor, buffer: Uint8Array): void {
  for (let pixel = 0; pixel + 3 < buffer.length; pixel += 4) {
    buffer[pixel] = b
    buffer[pixel + 1] = g
    buffer[pixel + 2] = r
    buffer[pixel + 3] = a
  }
}
