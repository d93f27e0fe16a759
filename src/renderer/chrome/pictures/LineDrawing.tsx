import type { SVGProps } from 'react'

interface LineDrawingProps extends SVGProps<SVGSVGElement> {
  width: number
  height: number
  path: string
}

/** Lines with round ends, in the colour of the text around them. Children are drawn with the same pen. */
export function LineDrawing({ path, children, ...attributes }: LineDrawingProps) {
  return (
    <svg
      viewBox={`0 0 ${attributes.width} ${attributes.height}`}
      fill="none"
      stroke="currentColor"
      strokeWidth={1.6}
      strokeLinecap="round"
      strokeLinejoin="round"
      aria-hidden={true}
      {...attributes}
    >
      <path d={path} />
      {children}
    </svg>
  )
}
