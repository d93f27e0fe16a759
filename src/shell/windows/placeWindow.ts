import type { Display, Rectangle } from '../Shell'

/** The middle of `area`, a little above the centre as people expect it. */
export function centerIn(area: Rectangle, { width, height }: Pick<Rectangle, 'width' | 'height'>): Rectangle {
  const x = Math.round(area.x + (area.width - width) / 2)
  const y = Math.round(area.y + Math.max(0, (area.height - height) / 2.4))
  return { x, y, width, height }
}

/** Where a window opens: in the middle of the primary display, unless it names a place. */
export function placeWindow(options: Partial<Rectangle>, [display]: Display[]): Rectangle {
  const { width = 800, height = 600 } = options
  const centered = centerIn(display?.workArea ?? { x: 0, y: 0, width, height }, { width, height })
  return { ...centered, x: options.x ?? centered.x, y: options.y ?? centered.y }
}
