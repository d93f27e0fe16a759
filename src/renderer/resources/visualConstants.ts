// What the screens share beside the colours of the palette: the script's font, fades, meter colours, gradients and
// shadows. Styles that need selectors of their own (focus outlines, scrollbars) stand in sharedStyles.module.css.
import { palette } from './palette'

const scriptFontSize = 22
const scriptFontFamily = 'HelveticaNow'

/** Script text is drawn and measured in this font; with any other the cursor and the clicks miss their letters. */
export const scriptItemStyling = {
  /** In pixels */
  fontSize: scriptFontSize,
  fontFamily: scriptFontFamily,
  fontString: `${scriptFontSize}px "${scriptFontFamily}"`,
}

/** Deleted words that can be restored */
export const deletedWordFadeOpacity = 0.3
/** Words outside the results of a search; goes before the fade of deleted words. */
export const searchNonResultFadeOpacity = 0.2
/** The letters of a partly matching word that lie outside the match */
export const searchPartialResultFadeOpacity = 0.5

/** Positions are fractions of the meter's length from its low end; the colours change in hard steps. */
export const volumeMeterGradient = [
  { position: 0, color: '#35A026' },
  { position: 0.77, color: '#4AD537' },
  { position: 0.77, color: '#FFC500' },
  { position: 0.985, color: '#FFC500' },
  { position: 0.985, color: '#FF0000' },
]

/** Gradients that are drawn once in the page and referred to by id */
export const svgDefIds = {
  undeleteLighter: 'undelete-lighter',
  undelete: 'undelete',
  mainVoxGradient: 'main-vox-gradient',
}

export const undeleteLighterTransparency = 'rgba(255, 255, 255, 0.2)'
export const undeleteDarkerTransparency = 'rgba(255, 255, 255, 0.08)'

/** Without spread, so that they serve as `box-shadow` and in `drop-shadow()` alike */
export const dropShadows = {
  scriptPanelBottom: '0 4px 10px rgba(0, 0, 0, 0.25)',
  floatingMainMenu: '0 6px 16px rgba(0, 0, 0, 0.35)',
  floatingMenu: '0 2px 4px rgba(0, 0, 0, 0.1)',
}

export const mainVoxGradient = `linear-gradient(to bottom right, ${palette.mainVoxBgLight}, ${palette.mainVoxBgDark})`
export const menuHoverGradient = 'linear-gradient(to right, rgba(0, 0, 0, 0.3), rgba(0, 0, 0, 0.15))'
export const thumbnailGradientFill = 'linear-gradient(to bottom, #8a8f9e, #5f6473)'

export const rainbowGradientStops = [
  '#ff4d5e',
  '#ff3db1',
  '#b350f0',
  '#7666f5',
  '#389dff',
  '#16c8e0',
  '#38d99b',
  '#8fdc3c',
  '#ffd53a',
  '#ff8a2e',
  '#ff4d5e',
]
export const rainbowGradientFill = rainbowGradientStops
  .map((color, index) => `${color} ${(100 * index) / (rainbowGradientStops.length - 1)}%`)
  .join(', ')
export const rainbowGradientLine = `linear-gradient(to right, ${rainbowGradientFill})`

/** Spread evenly along the outline of the button that ends scripting mode */
export const scriptingGradientColors = [
  'rgba(179, 163, 255, 0)',
  '#7138d9',
  palette.blueGreenAccent,
  palette.activeAccent,
  palette.blueGreenAccent,
  '#7138d9',
  'rgba(179, 163, 255, 0)',
]
