import type { Character } from './Character'

/** How far each shape of the mouth is open, and half its width. Before them comes the closed one. */
const openMouths = [
  { height: 8, halfWidth: 19 },
  { height: 14, halfWidth: 20 },
  { height: 20, halfWidth: 18 },
  { height: 26, halfWidth: 19 },
]

export const WIDEST_MOUTH = openMouths.length

export interface Pose {
  /** From 0, which is closed, to `WIDEST_MOUTH`. */
  readonly mouth: number
  readonly blinks: boolean
}

export interface Framing {
  /** In pixels. The character stands in the middle, as tall as the picture. */
  readonly width: number
  readonly height: number
  /** As "#rrggbb"; null leaves it transparent. */
  readonly background: string | null
}

/** One picture as SVG. */
export function drawCharacter(character: Character, pose: Pose, { width, height, background }: Framing) {
  const { colors } = character
  const backdrop = `
    <rect fill="${background}" x="-400" width="1200" height="400"/>
    <circle fill="${colors.halo}" cx="200" cy="212" r="184"/>`
  return `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 400 400"
      fill="none" stroke-linecap="round" stroke-linejoin="round">
    ${background ? backdrop : ''}
    ${character.hairBehind}
    <path fill="${colors.skin}" d="M174 230v46q0 10-10 14l6 40h60l6-40q-10-4-10-14v-46z"/>
    <path fill="${colors.shade}" d="M174 230v32q26 22 52 0v-32z"/>
    ${character.clothes}
    ${drawHead(character)}
    ${character.hair}
    ${drawEye(character, 173, pose)}${drawEye(character, 227, pose)}
    <path stroke="${colors.shade}" stroke-width="4" d="M191 196q9 8 18 0"/>
    ${drawMouth(character, pose)}
    ${character.accessories}
  </svg>`
}

const drawHead = ({ colors }: Character) => `
  <g fill="${colors.shade}"><ellipse cx="133" cy="180" rx="11" ry="16"/><ellipse cx="267" cy="180" rx="11" ry="16"/></g>
  <path fill="${colors.skin}" d="M134 156c0-46 26-68 66-68s66 22 66 68v26c0 46-30 78-66 78s-66-32-66-78z"/>
  <g fill="#e2604f" opacity=".16"><ellipse cx="158" cy="199" rx="13" ry="9"/><ellipse cx="242" cy="199" rx="13" ry="9"/></g>`

function drawEye({ colors }: Character, x: number, { blinks }: Pose): string {
  const brow = `<path stroke="${colors.brows}" stroke-width="4.5" d="M${x - 12} 148q12-8 24 0"/>`
  if (blinks) return `${brow}<path stroke="${colors.eyes}" stroke-width="3" d="M${x - 9} 170q9 7 18 0"/>`
  return `${brow}
    <ellipse fill="${colors.eyes}" cx="${x}" cy="170" rx="6.5" ry="8"/>
    <circle fill="#fff" cx="${x + 2}" cy="167" r="2.2"/>`
}

function drawMouth({ colors }: Character, { mouth }: Pose): string {
  if (mouth === 0) return `<path stroke="${colors.lips}" stroke-width="4" d="M181 220q19 14 38 0"/>`
  const { height, halfWidth } = openMouths[mouth - 1]
  // The curve reaches three quarters of the way to its control points.
  const depth = (height + 2) / 0.75
  const outline = `M${200 - halfWidth} 218q${halfWidth} 4 ${2 * halfWidth} 0c-3 ${depth} ${3 - 2 * halfWidth} ${depth} ${-2 * halfWidth} 0z`
  return `
    <clipPath id="mouth"><path d="${outline}"/></clipPath>
    <g clip-path="url(#mouth)">
      <rect fill="#54222a" x="170" y="210" width="60" height="50"/>
      <ellipse fill="#dd7873" cx="200" cy="${222 + height}" rx="13" ry="${height * 0.4}"/>
      <rect fill="#fff" x="170" y="210" width="60" height="15"/>
    </g>
    <path stroke="${colors.lips}" stroke-width="2.5" d="${outline}"/>`
}
