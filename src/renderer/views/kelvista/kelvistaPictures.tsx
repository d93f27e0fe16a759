import type { ReactNode } from 'react'
import { LineDrawing } from '../../chrome/pictures/LineDrawing'
import { palette } from '../../resources/palette'
import styles from './kelvistaNotices.module.css'

const green = palette.kelvistaLightGreenText
const violet = '#b3a3ff'
const panel = '#4b4f5c'

/** A frame of film stands for the video editor. */
export function KelvistaPicture({ size = 18 }: { size?: number }) {
  return (
    <LineDrawing
      width={size}
      height={size}
      viewBox="0 0 18 18"
      color={green}
      strokeWidth={1.4}
      path="M5.5 2.5v13M12.5 2.5v13M2 6.8h3.5M2 11.2h3.5M12.5 6.8H16M12.5 11.2H16"
    >
      <rect x={2} y={2.5} width={14} height={13} rx={2} />
    </LineDrawing>
  )
}

/** Scissors. */
export function EditsPicture() {
  return (
    <LineDrawing width={18} height={18} path="M6.5 6.8 16 14M6.5 11.2 16 4">
      <circle cx={4.5} cy={5.2} r={2.3} />
      <circle cx={4.5} cy={12.8} r={2.3} />
    </LineDrawing>
  )
}

export function CaptionsPicture() {
  return (
    <LineDrawing width={18} height={18} path="M5 8.8h2M9.5 8.8H13M5 11.6h5M12.5 11.6h.5">
      <rect x={1.5} y={3} width={15} height={12} rx={2} />
    </LineDrawing>
  )
}

export const SyncArrowPicture = () => <LineDrawing width={12} height={8} path="M2 2l4 4 4-4" />

/** Our sound, and an arrow to the video editor's film. */
export function BothProductsPicture() {
  return (
    <span className={styles.products}>
      <LineDrawing
        width={40}
        height={40}
        color={violet}
        strokeWidth={3}
        path="M6 17v6M13 11v18M20 6v28M27 13v14M34 18v4"
      />
      <LineDrawing width={28} height={12} opacity={0.6} path="M2 6h24M21 1.5 26 6l-5 4.5" />
      <KelvistaPicture size={42} />
    </span>
  )
}

interface Place {
  x: number
  y: number
  width: number
}

const waveform = [5, 9, 14, 8, 17, 20, 12, 18, 9, 13, 19, 15, 7, 11]
const CLIP_HEIGHT = 32

function SoundClip({ x, y, width }: Place) {
  const count = Math.floor((width - 8) / 6)
  const left = x + (width - (count - 1) * 6) / 2
  const bars = Array.from({ length: count }, (_, index) => {
    const height = waveform[(index + x) % waveform.length]
    return `M${left + index * 6} ${y + (CLIP_HEIGHT - height) / 2}v${height}`
  })
  return (
    <g>
      <rect x={x} y={y} width={width} height={CLIP_HEIGHT} rx={5} fill={palette.accentPurple} />
      <path d={bars.join('')} stroke="white" strokeOpacity={0.85} strokeWidth={2.4} strokeLinecap="round" />
    </g>
  )
}

function FilmClip({ x, y, width, isEdited = true }: Place & { isEdited?: boolean }) {
  return (
    <g opacity={isEdited ? 1 : 0.25}>
      <rect x={x} y={y} width={width} height={CLIP_HEIGHT} rx={5} fill={isEdited ? green : 'white'} />
      <path d={`M${x + width / 2 - 4} ${y + 9}l11 7-11 7z`} fill={palette.modalDarkBackground} />
    </g>
  )
}

function Panel({ children }: { children: ReactNode }) {
  return (
    <svg width={250} height={160} viewBox="0 0 250 160" aria-hidden={true}>
      <rect width={250} height={160} rx={10} fill={panel} />
      {children}
    </svg>
  )
}

function Timeline({ children }: { children: ReactNode }) {
  const ticks = Array.from(
    { length: 17 },
    (_, index) => `M${13 + index * 14} 24v${index % 4 === 0 ? -11 : -5}`,
  )
  return (
    <Panel>
      <path d={ticks.join('')} stroke="white" strokeOpacity={0.45} strokeWidth={1.5} strokeLinecap="round" />
      {children}
    </Panel>
  )
}

const Cut = ({ from }: { from: number }) => (
  <path
    d={`M125 ${from}V152`}
    stroke={palette.accentYellow}
    strokeWidth={2}
    strokeLinecap="round"
    strokeDasharray="5 5"
  />
)

const CutFilmAndSound = () => (
  <>
    <FilmClip x={12} y={76} width={107} />
    <FilmClip x={131} y={76} width={107} />
    <SoundClip x={12} y={116} width={107} />
    <SoundClip x={131} y={116} width={107} />
  </>
)

/** A cut through all tracks. */
export const SvgEditKelvistaTimeline = () => (
  <Timeline>
    <FilmClip x={54} y={36} width={65} />
    <FilmClip x={131} y={36} width={56} />
    <CutFilmAndSound />
    <Cut from={30} />
  </Timeline>
)

/** A cut through one film and its sound. */
export const SvgVideoToAudio = () => (
  <Timeline>
    <FilmClip x={54} y={36} width={133} isEdited={false} />
    <CutFilmAndSound />
    <Cut from={74} />
  </Timeline>
)

export const SvgTimelineAudio = () => (
  <Timeline>
    <FilmClip x={54} y={36} width={90} isEdited={false} />
    <FilmClip x={12} y={76} width={226} isEdited={false} />
    <SoundClip x={12} y={116} width={226} />
  </Timeline>
)

export const SvgMediaBinAudio = () => (
  <Panel>
    {[18, 92, 166].map(x => (
      <FilmClip key={x} x={x} y={22} width={66} isEdited={false} />
    ))}
    <FilmClip x={18} y={64} width={66} isEdited={false} />
    <FilmClip x={92} y={64} width={66} isEdited={false} />
    <SoundClip x={166} y={64} width={66} />
    <FilmClip x={18} y={106} width={66} isEdited={false} />
  </Panel>
)
