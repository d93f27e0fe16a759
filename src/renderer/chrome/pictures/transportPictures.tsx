/*
 * Pictures for playback and for the buttons around it, each a path given to LineDrawing. They take
 * their colour from the surrounding text, filled shapes included.
 */
import { LineDrawing } from './LineDrawing'

/**
 * LineDrawing spreads its attributes after its own fill of "none", so this replaces it. The stroke
 * stays, and its round joins soften the corners of the filled shapes.
 */
const solid = { fill: 'currentColor' }

export const PlayGlyph = () => (
  <LineDrawing width={30} height={30} strokeWidth={3} path="M7.5 3.5 26.5 15l-19 11.5Z" {...solid} />
)

export const PauseGlyph = () => (
  <LineDrawing width={30} height={30} strokeWidth={3} path="M6.5 4.5h4v21h-4ZM19.5 4.5h4v21h-4Z" {...solid} />
)

export const JumpStartGlyph = () => (
  <LineDrawing width={22} height={20} strokeWidth={2} path="M3 2v16M19 2.5 7 10l12 7.5Z" {...solid} />
)

export const JumpEndGlyph = () => (
  <LineDrawing width={22} height={20} strokeWidth={2} path="M19 2v16M3 2.5 15 10 3 17.5Z" {...solid} />
)

/**
 * Open lines, so it is drawn without the solid fill, which would close and fill the curves.
 */
export const LoopGlyph = () => (
  <LineDrawing
    width={26}
    height={24}
    strokeWidth={2}
    path="M2 13v-2a6 6 0 0 1 6-6h14m-3.5-3.5L22 5l-3.5 3.5M24 11v2a6 6 0 0 1-6 6H4m3.5 3.5L4 19l3.5-3.5"
  />
)

export const PlayAndStopGlyph = () => (
  <LineDrawing width={26} height={24} strokeWidth={2} path="M2 12h16m-6-6 6 6-6 6M23 4v16" />
)

export const MenuTriangleGlyph = () => (
  <LineDrawing width={9} height={6} strokeWidth={1} path="M1 1h7L4.5 5Z" {...solid} />
)

/** A scene between its neighbours. */
export const SceneBarButtonImage = () => (
  <LineDrawing
    width={32}
    height={18}
    path="M11.5 2h9A2.5 2.5 0 0 1 23 4.5v9a2.5 2.5 0 0 1-2.5 2.5h-9A2.5 2.5 0 0 1 9 13.5v-9A2.5 2.5 0 0 1 11.5 2ZM1 4h2a2 2 0 0 1 2 2v6a2 2 0 0 1-2 2H1M31 4h-2a2 2 0 0 0-2 2v6a2 2 0 0 0 2 2h2"
  />
)

/**
 * Heights of the bars in a picture 18 high. The tallest, 16, reaches from 1 to 17 and leaves room
 * for the round ends.
 */
const barHeights = [1, 5, 11, 6, 16, 10, 4, 13, 8, 4, 1]
/**
 * The bars stand 3 apart, from x 1 to x 31, centred on the middle at 9. The second, 5 high,
 * becomes "M4 6.5v5".
 */
const bars = barHeights.map((height, index) => `M${1 + 3 * index} ${9 - height / 2}v${height}`).join('')

export const WaveformGlyph = () => <LineDrawing width={32} height={18} path={bars} />

/** Three sliders. */
export const PropertiesGlyph = () => (
  <LineDrawing width={32} height={20} path="M3 3.5h14m6 0h6M3 10h4m6 0h16M3 16.5h11m6 0h9">
    <circle cx={20} cy={3.5} r={2.4} />
    <circle cx={10} cy={10} r={2.4} />
    <circle cx={17} cy={16.5} r={2.4} />
  </LineDrawing>
)

/**
 * The frame keeps the fill of "none"; only the triangle inside is solid, because the child path
 * sets its own fill.
 */
export const VideoPreviewImage = () => (
  <LineDrawing
    width={32}
    height={22}
    path="M6 2h20a4 4 0 0 1 4 4v10a4 4 0 0 1-4 4H6a4 4 0 0 1-4-4V6a4 4 0 0 1 4-4Z"
  >
    <path d="m13.5 7.5 6 3.5-6 3.5Z" {...solid} />
  </LineDrawing>
)
