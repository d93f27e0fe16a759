import type { Display, Rectangle, WindowOptions } from '../Shell'

/** On Linux the window manager draws its frame around the bounds, and the browser never learns how wide it is. */
const frame = process.platform === 'linux' ? { top: 40, other: 6 } : { top: 0, other: 0 }

/** The middle of `area`, a little above the centre as people expect it. */
export function centerIn(area: Rectangle, { width, height }: Pick<Rectangle, 'width' | 'height'>): Rectangle {
  const x = Math.round(area.x + (area.width - width) / 2)
  const y = Math.round(area.y + Math.max(0, (area.height - height) / 2.4))
  return { x, y, width, height }
}

/** Where a window opens: in the middle of the primary display, unless it names a place. */
export function placeWindow(options: Partial<Rectangle>, displays: Display[]): Rectangle {
  const { width = 800, height = 600 } = options
  const centered = centerIn(displays[0]?.workArea ?? { x: 0, y: 0, width, height }, { width, height })
  return fitOnDisplay({ ...centered, x: options.x ?? centered.x, y: options.y ?? centered.y }, displays)
}

/** Shrinks and moves a window until all of it, with its frame, is on the display that has most of it. */
export function fitOnDisplay(bounds: Rectangle, displays: Display[]): Rectangle {
  const [area] = displays
    .map(({ workArea }) => workArea)
    .sort((one, other) => measureOverlap(other, bounds) - measureOverlap(one, bounds))
  if (!area) return bounds
  const width = Math.min(bounds.width, area.width - 2 * frame.other)
  const height = Math.min(bounds.height, area.height - frame.top - frame.other)
  const x = clamp(bounds.x, area.x + frame.other, area.x + area.width - frame.other - width)
  const y = clamp(bounds.y, area.y + frame.top, area.y + area.height - frame.other - height)
  return { x, y, width, height }
}

/** Gives a window back the size that it has at least, or always; a smaller display comes before that. */
export function limitSize(
  bounds: Rectangle,
  { minWidth = 0, minHeight = 0, width, height, resizable }: WindowOptions,
  displays: Display[],
): Rectangle {
  if (resizable === false && width && height) return { ...bounds, width, height }
  const least = fitOnDisplay({ ...bounds, width: minWidth, height: minHeight }, displays)
  if (bounds.width >= least.width && bounds.height >= least.height) return bounds
  const grown = {
    width: Math.max(bounds.width, least.width),
    height: Math.max(bounds.height, least.height),
  }
  return fitOnDisplay({ ...bounds, ...grown }, displays)
}

function measureOverlap(one: Rectangle, other: Rectangle): number {
  const width = Math.min(one.x + one.width, other.x + other.width) - Math.max(one.x, other.x)
  const height = Math.min(one.y + one.height, other.y + other.height) - Math.max(one.y, other.y)
  return Math.max(width, 0) * Math.max(height, 0)
}

const clamp = (value: number, least: number, most: number) => Math.min(Math.max(value, least), most)
