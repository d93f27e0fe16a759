/**
 * Draws the two pictures that contrast importing a recording as one scene and as several. Both put
 * the same Waveform at the top and differ only in the Scene boxes below it, whose lines of text
 * are plain strokes.
 */
interface SceneProps {
  y: number
  height: number
  /** The lengths of its lines of text. */
  lines: number[]
}

/**
 * Bar heights in viewBox units; their number also sets how closely the bars stand.
 */
const waveform = [5, 9, 14, 8, 17, 22, 12, 18, 9, 13, 20, 15, 7, 11, 18, 10, 15, 21, 13, 8, 12, 6]

function Waveform({ x, width, y }: { x: number; width: number; y: number }) {
  const gap = width / waveform.length
  // Each bar stands in the middle of its slot and is centred on y. With x 24, width 152 and y 18 a
  // slot is about 6.9 wide, so the first bar, 5 high, becomes "M27.5 15.5v5".
  const path = waveform
    .map((height, index) => `M${(x + gap * (index + 0.5)).toFixed(1)} ${y - height / 2}v${height}`)
    .join('')
  return <path d={path} stroke="#b3a3ff" strokeWidth={2.6} strokeLinecap="round" />
}

const lineDistance = 11

function Scene({ y, height, lines }: SceneProps) {
  // Centres the block of lines in the box. Two lines in a box 32 high at y 44 span 11, so the
  // first lies at 44 + 21 / 2 = 54.5 and the second at 65.5.
  const top = y + (height - (lines.length - 1) * lineDistance) / 2
  const path = lines.map((length, index) => `M30 ${top + index * lineDistance}h${length}`).join('')
  return (
    <g>
      <rect x={14} y={y} width={172} height={height} rx={8} fill="#4b4f5c" />
      <path d={path} stroke="white" strokeOpacity={0.75} strokeWidth={4} strokeLinecap="round" />
    </g>
  )
}

/** A recording above one long scene. */
export function OneScenePicture() {
  return (
    <svg width={200} height={170} viewBox="0 0 200 170" aria-hidden={true}>
      <Waveform x={24} width={152} y={18} />
      <Scene y={44} height={112} lines={[132, 140, 118, 136, 126, 140, 112, 70]} />
    </svg>
  )
}

/** The same recording above several short scenes. */
export function SmartScenesPicture() {
  // Three boxes of 32 with gaps of 8 end at 156, just where the single box of the other picture
  // ends.
  return (
    <svg width={200} height={170} viewBox="0 0 200 170" aria-hidden={true}>
      <Waveform x={24} width={152} y={18} />
      <Scene y={44} height={32} lines={[132, 90]} />
      <Scene y={84} height={32} lines={[140, 64]} />
      <Scene y={124} height={32} lines={[118, 104]} />
    </svg>
  )
}

export function SparkleGlyph() {
  return (
    <svg width={18} height={18} viewBox="0 0 18 18" fill="currentColor" aria-hidden={true}>
      <path d="M7 3.2 8.5 7a2 2 0 0 0 1.1 1.1l3.9 1.5-3.9 1.5a2 2 0 0 0-1.1 1.1L7 16l-1.5-3.8a2 2 0 0 0-1.1-1.1L.5 9.6l3.9-1.5A2 2 0 0 0 5.5 7L7 3.2Z" />
      <path d="m14.2.8.7 1.7a1 1 0 0 0 .6.6l1.7.7-1.7.7a1 1 0 0 0-.6.6l-.7 1.7-.7-1.7a1 1 0 0 0-.6-.6l-1.7-.7 1.7-.7a1 1 0 0 0 .6-.6l.7-1.7Z" />
    </svg>
  )
}
