import { vstPrefix } from '../../engine/effects'
import { generateNumberHashFromString } from '../stylekit/avatarColor'

type ColorPair = readonly [start: string, end: string]

const DEFAULT_ICON_SIZE = 128

// Parts of the icon's size.
const BORDER_RADIUS_RATIO = 0.15
const FONT_SIZE_RATIO = 0.45
const TEXT_SHADOW_OFFSET_RATIO = 0.015

const DEFAULT_GRADIENT_SETS: readonly ColorPair[] = [
  ['#E3374F', '#E33787'],
  ['#7BD119', '#B8D119'],
  ['#FF822E', '#FFC82E'],
  ['#1DE48B', '#1DE448'],
  ['#E11B87', '#E11BCA'],
  ['#E10B0B', '#E2460F'],
  ['#16A0E0', '#16E0DD'],
  ['#4A90E2', '#357ABD'],
]

interface IconOptions {
  /** The plug-in's effect id. */
  name: string
  /** Pixels */
  size?: number
  gradientColors?: ColorPair
}

/** Plug-ins bring no picture of their own: this one shows their initials. A PNG as a data address. */
export function generateVstIcon({
  name,
  size = DEFAULT_ICON_SIZE,
  gradientColors = selectGradient(name),
}: IconOptions): string {
  const canvas = document.createElement('canvas')
  canvas.width = size
  canvas.height = size
  const context = canvas.getContext('2d')
  if (!context) throw new Error('Could not get canvas 2D context')

  const gradient = context.createLinearGradient(0, 0, size, size)
  gradient.addColorStop(0, gradientColors[0])
  gradient.addColorStop(1, gradientColors[1])
  context.fillStyle = gradient
  context.beginPath()
  context.roundRect(0, 0, size, size, size * BORDER_RADIUS_RATIO)
  context.fill()

  context.textAlign = 'center'
  context.textBaseline = 'middle'
  context.font = `bold ${size * FONT_SIZE_RATIO}px -apple-system, BlinkMacSystemFont, "Segoe UI", Roboto, sans-serif`
  const initials = getInitials(name)
  const drawText = (color: string, shadows: number) => {
    const place = size / 2 + shadows * size * TEXT_SHADOW_OFFSET_RATIO
    context.fillStyle = color
    context.fillText(initials, place, place)
  }
  drawText('rgba(0, 0, 0, 0.5)', 1)
  drawText('rgba(0, 0, 0, 0.5)', 2)
  drawText('rgba(255, 255, 255, 0.98)', 0)
  return canvas.toDataURL('image/png')
}

export function getInitials(name: string): string {
  const trimmed = name.trim()
  const title = trimmed.startsWith(vstPrefix) ? trimmed.slice(vstPrefix.length) : trimmed
  const words = title.split(/\s+/).filter(Boolean).slice(0, 2)
  // Spread by characters: half of an emoji shows as a box.
  return words.map(([first]) => first.toUpperCase()).join('') || '?'
}

export const selectGradient = (name: string) =>
  DEFAULT_GRADIENT_SETS[hashString(name) % DEFAULT_GRADIENT_SETS.length]

/** Always the same for a name, so that its colours stay. */
export const hashString = (text: string) => Math.abs(generateNumberHashFromString(text))
