/*
 * Draws the flyout's icons and pictures as stroked paths through `LineDrawing`. The three generate
 * glyphs share one frame that adds a spark at the top right, and the person's outline serves two
 * of the icons. Path coordinates belong to the view box, so a new size scales a drawing without
 * changing them.
 */
import { LineDrawing } from '../../../chrome/pictures/LineDrawing'

interface GlyphProps {
  /** In pixels */
  size?: number
}

/**
 * Fills x 15.8 to 22.2 and y 1.8 to 8.2 of a 24-unit box. A path drawn with it has to leave that
 * corner free.
 */
const spark = 'M19 1.8c.4 2.2 1 2.8 3.2 3.2-2.2.4-2.8 1-3.2 3.2-.4-2.2-1-2.8-3.2-3.2 2.2-.4 2.8-1 3.2-3.2Z'
/**
 * Uses up to x 17 at the shoulders but only 13.75 at the head, which leaves room for the spark or
 * the plus sign. Other subpaths can be appended, as long as they start with an absolute move.
 */
const person = 'M3 21c0-3.6 3.2-5.5 7-5.5s7 1.9 7 5.5M10 5a3.75 3.75 0 1 0 0 7.5A3.75 3.75 0 0 0 10 5Z'

/** What is generated carries a spark in its corner. */
const Generated = ({ size = 24, path }: GlyphProps & { path: string }) => (
  <LineDrawing width={size} height={size} viewBox="0 0 24 24" strokeWidth={1.5} path={path}>
    <path d={spark} fill="currentColor" strokeWidth={1} />
  </LineDrawing>
)

export const GenerateScriptGlyph = (props: GlyphProps) => (
  <Generated
    {...props}
    path="M13 4H6a2 2 0 0 0-2 2v13a2 2 0 0 0 2 2h11a2 2 0 0 0 2-2v-8M8 9h4M8 13h7M8 17h5"
  />
)

export const GenerateAudioGlyph = (props: GlyphProps) => (
  <Generated {...props} path="M3 11v4M7 8v10M11 4v18M15 9v8M19 11.5v3" />
)

export const GenerateAvatarGlyph = (props: GlyphProps) => <Generated {...props} path={person} />

/** It takes the colour of the text beside it. */
export const StyledAddAvatarIcon = ({ size = 24 }: GlyphProps) => (
  <LineDrawing
    width={size}
    height={size}
    viewBox="0 0 24 24"
    strokeWidth={1.5}
    path={`${person}M19 3v6M16 6h6`}
  />
)

/**
 * The box is 48 units wide, so at the default size of 24 everything is halved: the cross runs from
 * 7.5 to 16.5 pixels and its stroke is 1.1 wide.
 */
export const SvgCloseButton = ({ size = 24 }: GlyphProps) => (
  <LineDrawing
    width={size}
    height={size}
    viewBox="0 0 48 48"
    stroke="white"
    strokeWidth={2.2}
    opacity={0.7}
    path="m15 15 18 18M33 15 15 33"
  />
)

export const SearchGlyph = () => (
  <LineDrawing width={16} height={16} path="m10.5 10.5 3.5 3.5M7 2a5 5 0 1 0 0 10A5 5 0 0 0 7 2Z" />
)

/**
 * The cloud's outline is open at the bottom between x 33 and 63, and the cross stands in that gap.
 */
export const NoConnectionPicture = () => (
  <LineDrawing
    width={96}
    height={72}
    strokeWidth={3}
    opacity={0.7}
    path="M33 56h-8a15 15 0 0 1-2-29.9 23 23 0 0 1 44.5-3.5A16.8 16.8 0 0 1 70 56h-7M40 48l16 16M56 48 40 64"
  />
)

/** A search that found nothing. */
export const NothingFoundPicture = () => (
  <LineDrawing
    width={72}
    height={72}
    strokeWidth={3}
    opacity={0.7}
    path="m47 47 17 17M31 9a22 22 0 1 0 0 44 22 22 0 0 0 0-44ZM24 24l14 14M38 24 24 38"
  />
)
