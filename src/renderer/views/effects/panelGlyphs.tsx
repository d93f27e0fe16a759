import { LineDrawing } from '../../chrome/pictures/LineDrawing'

export const PlusGlyph = () => <LineDrawing width={22} height={22} strokeWidth={2} path="M11 2v18M2 11h18" />

/** A window, with the panel at its side or afloat in it. */
export const DockGlyph = ({ isDocked }: { isDocked: boolean }) => (
  <LineDrawing
    width={20}
    height={16}
    strokeWidth={1.4}
    path="M3.5 1h13A2.5 2.5 0 0 1 19 3.5v9a2.5 2.5 0 0 1-2.5 2.5h-13A2.5 2.5 0 0 1 1 12.5v-9A2.5 2.5 0 0 1 3.5 1Z"
  >
    <path d={isDocked ? 'M13 1.5h4l1.5 1.5v10L17 14.5h-4Z' : 'M11.5 7.5h4v4h-4Z'} fill="currentColor" />
  </LineDrawing>
)

const drawWave = (height: number) =>
  Array.from({ length: 88 }, (_, step) => {
    const swell = Math.sin((Math.PI * step) / 87) ** 2
    return `${step ? 'L' : 'M'}${3 * step} ${(100 + height * swell * Math.sin(step / 4.6 + height / 40)).toFixed(1)}`
  }).join('')

/** Stands where a plug-in's controls would: those are in its own window. */
export const WavesPicture = () => (
  <LineDrawing width={262} height={200} path={drawWave(92)}>
    {[74, 56, 38].map(height => (
      <path key={height} d={drawWave(height)} opacity={height / 120} />
    ))}
  </LineDrawing>
)
