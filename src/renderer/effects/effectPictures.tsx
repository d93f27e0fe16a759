import { type ComponentType, useId } from 'react'

/** Lines on a square of 48. */
const motifs = {
  noiseReduction: 'M4 24l3-9 4 18 4-24 4 29 4-20 3 9 3-5 3 2h12',
  deEsser: 'M29 14C27 8 9 7 9 16s20 6 20 16-19 9-21 2M37 14v20M43 20v8',
  compressor: 'M5 24h38M24 4v12m-6-6 6 6 6-6M24 44V32m-6 6 6-6 6 6',
  removeReverb: 'M7 18v12M15 13a16 16 0 0 1 0 22M23 8a24 24 0 0 1 0 32M34 18l10 12M44 18 34 30',
  removePlosives: 'M24 5a14 14 0 0 1 0 28 14 14 0 0 1 0-28M17 13v12M24 11v16M31 13v12M24 33v10',
  deClipper: 'M4 24C8 8 20 8 24 24s16 16 20 0M7 5h14M27 43h14',
  equalizer: 'M10 5v19M10 36v7M24 5v5M24 22v21M38 5v13M38 30v13M5 30h10M19 16h10M33 24h10',
  custom: 'M17 5v10M31 5v10M10 15h28v6a14 13 0 0 1-28 0ZM24 34v9',
} as const

interface LinesProps {
  motif: keyof typeof motifs
  colors: readonly [start: string, end: string]
}

function Lines({ motif, colors: [start, end] }: LinesProps) {
  const gradient = useId()
  return (
    <>
      <linearGradient id={gradient} gradientUnits="userSpaceOnUse" x1={0} y1={0} x2={48} y2={48}>
        <stop stopColor={start} />
        <stop offset={1} stopColor={end} />
      </linearGradient>
      <path
        d={motifs[motif]}
        fill="none"
        stroke={`url(#${gradient})`}
        strokeWidth={3}
        strokeLinecap="round"
        strokeLinejoin="round"
      />
    </>
  )
}

export interface EffectPictures {
  /** For the tray and lists. */
  smallImageGlyph: ComponentType
  /** Fills a tile of the library, whose title lies over its lower end. */
  largeImageGlyph: ComponentType
}

export const createEffectPictures = (
  motif: LinesProps['motif'],
  ...colors: LinesProps['colors']
): EffectPictures => ({
  smallImageGlyph: () => (
    <svg width={36} height={36} viewBox="0 0 48 48" aria-hidden={true}>
      <Lines motif={motif} colors={colors} />
    </svg>
  ),
  largeImageGlyph: () => (
    <svg width={115} height={82} viewBox="0 0 115 82" aria-hidden={true}>
      <rect width={115} height={82} rx={8} fill="#23262f" />
      <rect width={115} height={82} rx={8} fill={colors[0]} fillOpacity={0.12} />
      <g transform="translate(37.5 12) scale(0.833)">
        <Lines motif={motif} colors={colors} />
      </g>
    </svg>
  ),
})
