import { LineDrawing } from '../../../chrome/pictures/LineDrawing'

const Glyph = ({ path }: { path: string }) => (
  <LineDrawing width={30} height={24} strokeWidth={1.4} path={path} />
)

/** A bin. */
export const DeleteGlyph = () => (
  <Glyph path="M9.5 8h11M13 8V6h4v2M10.8 8l.6 9a1.2 1.2 0 0 0 1.2 1h4.8a1.2 1.2 0 0 0 1.2-1l.6-9M13.7 11v4M16.3 11v4" />
)

/** A loudspeaker with a cross. */
export const SilenceGlyph = () => <Glyph path="M8.5 10h2.5l3.5-3v10L11 14H8.5ZM18 10l4 4M22 10l-4 4" />

/** A pencil. */
export const ScriptGlyph = () => (
  <Glyph path="m9.5 17.5.7-3.2 7.4-7.4a1.77 1.77 0 0 1 2.5 2.5l-7.4 7.4ZM16.3 8.2l2.5 2.5" />
)

export const WaveformGlyph = () => <Glyph path="M9 11v2M12 8.5v7M15 6v12M18 9.5v5M21 11v2" />
