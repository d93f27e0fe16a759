import type { Display, Rectangle } from '../../shell/Shell'

export const minimumWindowSize = { width: 1400, height: 870 }

/** The saved bounds while they are whole and their top left corner is still on a screen, else a centred window. */
export function restoreWindowBounds(saved: Rectangle | null, displays: readonly Display[]): Rectangle {
  const isOnScreen = ({ workArea }: Display) =>
    saved !== null &&
    saved.x >= workArea.x &&
    saved.y >= workArea.y &&
    saved.x < workArea.x + workArea.width &&
    saved.y < workArea.y + workArea.height &&
    Number.isFinite(saved.width + saved.height)
  const bounds = saved && displays.some(isOnScreen) ? saved : computeDefaultWindowBounds(displays[0]?.bounds)
  return {
    x: Math.round(bounds.x),
    y: Math.round(bounds.y),
    width: Math.round(bounds.width),
    height: Math.round(bounds.height),
  }
}

function computeDefaultWindowBounds(screen = { width: 1920, height: 1080 }): Rectangle {
  const width = Math.min(3624, Math.round(0.85 * screen.width))
  const height = Math.min(1836, Math.round(0.85 * screen.height))
  return { x: screen.width / 2 - width / 2, y: screen.height / 2 - height / 2, width, height }
}
