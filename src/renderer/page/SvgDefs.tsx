import { palette } from '../resources/palette'
import {
  svgDefIds as ids,
  undeleteDarkerTransparency,
  undeleteLighterTransparency,
} from '../resources/visualConstants'

/** Gradients and filters that any drawing of the page can use by their id. */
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
        <Gradient id={ids.effectHover} stops={['#FFF', 'rgba(255, 255, 255, 0.6)']} />
        <Gradient id={ids.createBackground} stops={['rgba(0, 0, 0, 0.35)', 'rgba(0, 0, 0, 0.6)']} />
        <Gradient id={ids.createBackgroundHover} stops={['rgba(0, 0, 0, 0.45)', '#000']} />
        <Gradient id={ids.mainVoxGradient} stops={[palette.mainVoxBgLight, palette.mainVoxBgDark]} />
        <filter id={ids.speechBubbleFilterScripting} x="-10%" y="-10%" width="120%" height="120%">
          <feGaussianBlur in="SourceAlpha" stdDeviation={5} result="blurred" />
          <feOffset in="blurred" dx={0} dy={0} result="moved" />
          <feComposite in="moved" in2="SourceAlpha" operator="arithmetic" k2={-1} k3={1} result="inside" />
          <feColorMatrix in="inside" values="0 0 0 0 0  0 0 0 0 0  0 0 0 0 0  0 0 0 0.6 0" result="shadow" />
          <feMerge>
            <feMergeNode in="SourceGraphic" />
            <feMergeNode in="shadow" />
          </feMerge>
        </filter>
        <filter id={ids.speechBubbleFilterEditing} x="-10%" y="-10%" width="120%" height="120%">
          <feDropShadow dx={0} dy={2} stdDeviation={8} floodColor="#000000" floodOpacity={0.1} />
        </filter>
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
