export interface Size {
  readonly width: number
  readonly height: number
}

/** How a picture lies in the middle of a frame, in that frame's pixels. */
export interface Placement {
  readonly scaled: Size
  /** The part of it that is on the canvas. */
  readonly visible: Size
}

/** A rim this thin comes of rounded sizes, and would look like a fault. */
const PIXELS_OF_RIM = 4

/** The picture lies on the canvas, fitted or at its own size, and the canvas is fitted into the frame. */
export function placePicture(picture: Size, scaledToFit: boolean, canvas: Size, frame: Size): Placement {
  if (!hasArea(picture)) return { scaled: frame, visible: frame }
  const stage = hasArea(canvas) ? canvas : picture
  const stageScale = scaleToFit(stage, frame)
  const scale = stageScale * (scaledToFit ? scaleToFit(picture, stage) : 1)
  const inPixels = (size: Size, factor: number): Size => ({
    width: roundedLength(size.width * factor, frame.width),
    height: roundedLength(size.height * factor, frame.height),
  })
  const scaled = inPixels(picture, scale)
  const shown = inPixels(stage, stageScale)
  return {
    scaled,
    visible: { width: Math.min(scaled.width, shown.width), height: Math.min(scaled.height, shown.height) },
  }
}

const hasArea = ({ width, height }: Size) => width > 0 && height > 0

const scaleToFit = (inner: Size, outer: Size) =>
  Math.min(outer.width / inner.width, outer.height / inner.height)

/** Even, because films store the colour of two lines and two columns together. */
const roundedLength = (length: number, full: number) =>
  Math.abs(length - full) <= PIXELS_OF_RIM ? full : Math.max(2, 2 * Math.round(length / 2))
