import { LineDrawing } from '../../chrome/pictures/LineDrawing'
import { palette } from '../../resources/palette'

const red = palette.recordingButton

export const MicIcon = ({ color }: { color: 'red' | 'white' }) => (
  <LineDrawing
    width={10}
    height={14}
    strokeWidth={1.2}
    color={color === 'red' ? red : 'white'}
    path="M.8 6.5a4.2 4.2 0 0 0 8.4 0M5 11v2.3M3 13.3h4"
  >
    <rect x={3.4} y={0.7} width={3.2} height={7.4} rx={1.6} fill="currentColor" />
  </LineDrawing>
)

const ring = 'M15 1.5a13.5 13.5 0 1 0 0 27 13.5 13.5 0 0 0 0-27Z'

export const RecordGlyph = () => (
  <LineDrawing width={30} height={30} strokeWidth={2} color={red} path={ring}>
    <circle cx={15} cy={15} r={8.5} fill={red} />
  </LineDrawing>
)

export const StopGlyph = () => (
  <LineDrawing width={30} height={30} strokeWidth={5} color={red} fill={red} path="M6.5 6.5h17v17h-17Z" />
)

export const CancelRecordingGlyph = () => (
  <LineDrawing width={26} height={26} path="M13 1a12 12 0 1 0 0 24 12 12 0 0 0 0-24ZM9 9l8 8M17 9l-8 8" />
)

export const InsertRecordingGlyph = () => (
  <LineDrawing width={26} height={18} strokeWidth={2} path="M1 1.5h24M1 11.5h24M1 16.5h24">
    <path d="M1 6.5h13" stroke={red} />
  </LineDrawing>
)

export const RecordAtEndGlyph = () => (
  <LineDrawing width={26} height={18} strokeWidth={2} path="M1 1.5h24M1 6.5h24M1 11.5h24">
    <path d="M1 16.5h13" stroke={red} />
  </LineDrawing>
)
