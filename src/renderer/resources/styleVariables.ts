// Lets style sheets use the palette, the shared gradients and shadows, so that no colour is written down twice.
import { palette } from './palette'
import { dropShadows, mainVoxGradient, menuHoverGradient, rainbowGradientLine } from './visualConstants'

interface StyleValues {
  [name: string]: string | StyleValues
}

function defineVariables(style: CSSStyleDeclaration, prefix: string, values: StyleValues) {
  for (const [name, value] of Object.entries(values)) {
    const variable = `${prefix}-${name}`
    if (typeof value === 'string') style.setProperty(variable, value)
    else defineVariables(style, variable, value)
  }
}

/** After this, `palette.shaders.textDark` is `var(--palette-shaders-textDark)` in every style sheet below `root`. */
export function defineStyleVariables(root: HTMLElement) {
  defineVariables(root.style, '-', {
    palette,
    dropShadows,
    mainVoxGradient,
    menuHoverGradient,
    rainbowGradientLine,
  })
}
