import type { SVGProps } from 'react'

type GlyphProps = SVGProps<SVGSVGElement>

function Glyph({ size, ...props }: GlyphProps & { size: number }) {
  return (
    <svg
      width={size}
      height={size}
      viewBox={`0 0 ${size} ${size}`}
      focusable={false}
      aria-hidden={true}
      {...props}
    />
  )
}

export function ArrowLeft16x16Glyph(props: GlyphProps) {
  return (
    <Glyph size={16} {...props}>
      <path d="M10.53 3.47a.75.75 0 0 1 0 1.06L7.06 8l3.47 3.47a.75.75 0 1 1-1.06 1.06l-4-4a.75.75 0 0 1 0-1.06l4-4a.75.75 0 0 1 1.06 0Z" />
    </Glyph>
  )
}

export function ArrowRight16x16Glyph(props: GlyphProps) {
  return (
    <Glyph size={16} {...props}>
      <path d="M5.47 3.47a.75.75 0 0 0 0 1.06L8.94 8l-3.47 3.47a.75.75 0 1 0 1.06 1.06l4-4a.75.75 0 0 0 0-1.06l-4-4a.75.75 0 0 0-1.06 0Z" />
    </Glyph>
  )
}

export function ArrowLeft20x20Glyph(props: GlyphProps) {
  return (
    <Glyph size={20} {...props}>
      <path d="M8.78 4.22a.75.75 0 0 1 0 1.06L4.81 9.25H16.5a.75.75 0 0 1 0 1.5H4.81l3.97 3.97a.75.75 0 1 1-1.06 1.06l-5.25-5.25a.75.75 0 0 1 0-1.06l5.25-5.25a.75.75 0 0 1 1.06 0Z" />
    </Glyph>
  )
}

export function Close16x16Glyph(props: GlyphProps) {
  return (
    <Glyph size={16} {...props}>
      <path d="M3.72 3.72a.75.75 0 0 1 1.06 0L8 6.94l3.22-3.22a.75.75 0 1 1 1.06 1.06L9.06 8l3.22 3.22a.75.75 0 1 1-1.06 1.06L8 9.06l-3.22 3.22a.75.75 0 0 1-1.06-1.06L6.94 8 3.72 4.78a.75.75 0 0 1 0-1.06Z" />
    </Glyph>
  )
}

export function Close24x24Glyph(props: GlyphProps) {
  return (
    <Glyph size={24} {...props}>
      <path d="M5.64 5.64a1 1 0 0 1 1.41 0L12 10.59l4.95-4.95a1 1 0 1 1 1.41 1.41L13.41 12l4.95 4.95a1 1 0 0 1-1.41 1.41L12 13.41l-4.95 4.95a1 1 0 0 1-1.41-1.41L10.59 12 5.64 7.05a1 1 0 0 1 0-1.41Z" />
    </Glyph>
  )
}

export function Edit16x16Glyph(props: GlyphProps) {
  return (
    <Glyph size={16} {...props}>
      <path d="M10.95 2.04a1.75 1.75 0 0 1 2.48 0l.53.53a1.75 1.75 0 0 1 0 2.48l-1 1-3.01-3.01 1-1Zm-2.06 2.06L11.9 7.1l-6.3 6.3a1.5 1.5 0 0 1-.7.4l-2.7.68a.55.55 0 0 1-.67-.67l.67-2.7a1.5 1.5 0 0 1 .4-.71L8.9 4.1Z" />
    </Glyph>
  )
}

export function MediaControlPlay16x16Glyph(props: GlyphProps) {
  return (
    <Glyph size={16} {...props}>
      <path d="M4 2.87c0-.86.94-1.39 1.67-.94l8.2 5.13a1.1 1.1 0 0 1 0 1.88l-8.2 5.13c-.73.45-1.67-.08-1.67-.94V2.87Z" />
    </Glyph>
  )
}

export function Undo16x16Glyph(props: GlyphProps) {
  return (
    <Glyph size={16} {...props}>
      <path d="M6.78 2.22a.75.75 0 0 1 0 1.06L5.06 5H9.5a4.5 4.5 0 1 1 0 9H6.75a.75.75 0 0 1 0-1.5H9.5a3 3 0 1 0 0-6H5.06l1.72 1.72a.75.75 0 0 1-1.06 1.06l-3-3a.75.75 0 0 1 0-1.06l3-3a.75.75 0 0 1 1.06 0Z" />
    </Glyph>
  )
}

export function Redo16x16Glyph(props: GlyphProps) {
  return (
    <Glyph size={16} {...props}>
      <path d="M9.22 2.22a.75.75 0 0 0 0 1.06L10.94 5H6.5a4.5 4.5 0 1 0 0 9h2.75a.75.75 0 0 0 0-1.5H6.5a3 3 0 1 1 0-6h4.44L9.22 8.22a.75.75 0 0 0 1.06 1.06l3-3a.75.75 0 0 0 0-1.06l-3-3a.75.75 0 0 0-1.06 0Z" />
    </Glyph>
  )
}

export function Warning24x24Glyph(props: GlyphProps) {
  return (
    <Glyph size={24} {...props}>
      <path
        fillRule="evenodd"
        d="M10.27 3.5a2 2 0 0 1 3.46 0l7.9 13.5a2 2 0 0 1-1.73 3H4.1a2 2 0 0 1-1.73-3l7.9-13.5ZM12 8a1 1 0 0 0-1 1v4a1 1 0 1 0 2 0V9a1 1 0 0 0-1-1Zm0 7.25a1.15 1.15 0 1 0 0 2.3 1.15 1.15 0 0 0 0-2.3Z"
      />
    </Glyph>
  )
}
