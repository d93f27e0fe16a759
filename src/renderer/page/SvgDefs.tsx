import { palette } from '../resources/palette'
import {
  svgDefIds as ids,
  undeleteDarkerTransparency,
  undeleteLighterTransparency,
} from '../resources/visualConstants'

/** Gradients that any drawing of the page can use by their id. */
export function SvgDefs() {
  return (
    <svg width={0} height={0} style={{ position: 'absolute' }} aria-hidden="true">
      <defs>
        <Gradient
          id={ids.undeleteLighter}
          isVertical
          stops={[palette.activeAccent, undeleteLighterTransparency]}
        />
        <Gradient id={ids.undelete} isVertical stops={[palette.activeAccent, undeleteDarkerTransparency]} />
        <Gradient id={ids.mainVoxGradient} stops={[palette.mainVoxBgLight, palette.mainVoxBgDark]} />
      </defs>
    </svg>
  )
}

interface GradientProps {
  id: string
  stops: [start: string, end: string]
  /** Otherwise from the top left to the bottom right. */
  isVertical?: boolean
}

function Gradient({ id, stops: [start, end], isVertical }: GradientProps) {
  return (
    <linearGradient id={id} x1={0} y1={0} x2={isVertical ? 0 : 1} y2={1}>
      <stop offset="0%" stopColor={start} />
      <stop offset="100%" stopColor={end} />
    </linearGradient>
  )
}
