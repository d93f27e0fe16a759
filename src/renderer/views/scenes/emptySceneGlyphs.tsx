import { LineDrawing } from '../../chrome/pictures/LineDrawing'
import { palette } from '../../resources/palette'

export const MicrophoneGlyph = () => (
  <LineDrawing
    width={20}
    height={20}
    color={palette.recordingButton}
    path="M7 5a3 3 0 0 1 6 0v4.5a3 3 0 0 1-6 0ZM4 9.5a6 6 0 0 0 12 0M10 15.5V18"
  />
)

/** An arrow that enters a tray. */
export const ImportGlyph = () => (
  <LineDrawing
    width={20}
    height={20}
    color={palette.activeAccent}
    path="M10 2.5v10M6.5 9l3.5 3.5L13.5 9M3 11v4a2 2 0 0 0 2 2h10a2 2 0 0 0 2-2v-4"
  />
)
