/*
 * Draws the picture of an empty drop area as inline SVG: a dashed frame that stretches with its
 * box, and over it three sheets in fixed proportions. The sheets share outlines that are set once
 * when the module loads, and differ in fill and transform. What is painted later lies on top, so
 * the tilted sheets come first and the upright one covers their inner edges.
 */
import { palette } from '../../../resources/palette'

const barHeights = [6, 16, 32, 20, 46, 30, 14, 26, 8]
/**
 * Each bar is centred on y = -18, whatever its height: the first starts at x = -32, y = -21 and
 * runs down 6.
 */
const bars = barHeights.map((height, index) => `M${-32 + 8 * index} ${-18 - height / 2}v${height}`).join('')
const sheet = 'M-46-76h68l36 36V64a12 12 0 0 1-12 12h-92a12 12 0 0 1-12-12V-64a12 12 0 0 1 12-12Z'
/**
 * Starts and ends where the cut corner of the sheet does, at (22, -76) and (58, -40), so both
 * strings have to change together.
 */
const fold = 'M22-76v24a12 12 0 0 0 12 12h24'

/** A place to drop files: a film and a text, behind a sound whose words appear. It may have any height. */
export function DropZonePicture({ className }: { className?: string }) {
  // Without a viewBox the outer svg measures its frame in pixels and keeps stroke and corners at
  // any size; the inner one scales evenly.
  return (
    <svg className={className} width="100%" aria-hidden={true} style={{ overflow: 'visible' }}>
      <rect
        x={0.5}
        y={0.5}
        width="100%"
        height="100%"
        rx={12}
        fill="rgba(0, 0, 0, 0.08)"
        stroke="rgba(255, 255, 255, 0.3)"
        strokeDasharray="8 3"
      />
      <svg
        viewBox="-200 -140 400 280"
        fill="none"
        strokeLinecap="round"
        strokeLinejoin="round"
        aria-hidden={true}
      >
        <g transform="translate(-88 10) rotate(-11) scale(.8)">
          <Sheet fill={palette.speechBubbleBackground} />
          <path d="M-26-16 6 3l-32 19Z" fill="#b3a3ff" stroke="#b3a3ff" strokeWidth={6} />
        </g>
        <g transform="translate(88 10) rotate(11) scale(.8)">
          <Sheet fill={palette.speechBubbleBackground} />
          <path
            d="M-12-14h46M-12 4h46M-12 22h46M-12 40h24"
            stroke="white"
            strokeOpacity={0.4}
            strokeWidth={6}
          />
        </g>
        <Sheet fill={palette.createPanel.voiceItem.backgroundColor} />
        <path d={bars} transform="translate(0 6)" stroke={palette.activeAccent} strokeWidth={4} />
        <path d="M-32 34h20m9 0h35M-32 48h32m9 0h10" stroke="white" strokeOpacity={0.75} strokeWidth={4} />
      </svg>
    </svg>
  )
}

const Sheet = ({ fill }: { fill: string }) => (
  <g stroke="white" strokeOpacity={0.22} strokeWidth={1.5}>
    <path d={sheet} fill={fill} filter="drop-shadow(0 6px 10px rgba(0, 0, 0, 0.22))" />
    <path d={fold} />
  </g>
)
