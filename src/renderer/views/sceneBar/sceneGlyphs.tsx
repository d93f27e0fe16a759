import { LineDrawing } from '../../chrome/pictures/LineDrawing'

const LineGlyph = ({ path, size = 24 }: { path: string; size?: number }) => (
  <LineDrawing width={size} height={size} viewBox="0 0 24 24" strokeWidth={2} path={path} />
)

export const SvgAiVoiceIcon = () => <LineGlyph path="M4 10v4M8 6v12M12 3v18M16 8v8M20 10v4" />
export const ScriptGlyph = () => <LineGlyph path="M5 3h10l4 4v14H5zM9 9h3M9 13h6M9 17h6" />
export const VideoGlyph = () => <LineGlyph path="M2 6h14v12H2zM16 11l6-4v10l-6-4" />
export const PlusGlyph = () => <LineGlyph path="M5 12h14M12 5v14" />
export const SplitGlyph = () => <LineGlyph size={18} path="M12 2v20M7 6H2v12h5M17 6h5v12h-5" />
export const SparklesGlyph = () => (
  <LineGlyph size={16} path="M10 6l2 6 6 2-6 2-2 6-2-6-6-2 6-2zM19 2v6M16 5h6" />
)
