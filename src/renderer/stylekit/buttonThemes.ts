import { CommonShadows } from './CommonShadows'
import type { NvxButtonType, NvxThemeNameV1V2, NvxThemeNameV2 } from './enumerations'
import { NvxColors, type NvxThemedPalette } from './NvxColors'
import { NvxStyles } from './NvxStyles'
import { inset, layer, type StateTriple, shadowList } from './shadowList'

/** How one type of button looks in one theme. */
export interface ButtonTheme {
  readonly background: StateTriple
  /** The label, and the glyph unless the type is floating. */
  readonly color: string
  readonly shadow: StateTriple
  /** "none", or the colour of a line drawn just inside the edge. */
  readonly outline: StateTriple
}

export interface ButtonThemePair {
  readonly default: ButtonTheme
  readonly selected: ButtonTheme
}

export type ButtonThemeSet = Readonly<Record<NvxButtonType, ButtonThemePair>>

const { action, brand, global, modifier, text } = NvxStyles.color

function mix(color: string, percent: number, other: string): string {
  return `color-mix(in srgb, ${color} ${percent}%, ${other})`
}

function atOpacity(color: string, percent: number): string {
  return `color-mix(in srgb, ${color}, transparent ${100 - percent}%)`
}

function triple(base: string, hover = base, active = hover): StateTriple {
  return { base, hover, active }
}

/** Most types look the same whether they are selected or not. */
function alike(theme: ButtonTheme): ButtonThemePair {
  return { default: theme, selected: theme }
}

const outlineNone = triple('none')
const shadowNone = triple('none')
const oldThemeBoxShadow = triple(
  'none',
  `0 2px 3px ${global.boxShadow}`,
  `inset 0 2px 3px ${global.boxShadow}`,
)
const pellinGradient = `linear-gradient(90deg, ${action.pellinPrimaryStop1}, ${action.pellinPrimaryStop2})`
const pellinGradientHover = `linear-gradient(90deg, ${action.pellinPrimaryStop1Hover}, ${action.pellinPrimaryStop2Hover})`

type RadialStops = StateTriple<{ readonly Stop1: string; readonly Stop2: string }>

function radialBackground(stops: RadialStops): StateTriple {
  const gradient = ({ Stop1, Stop2 }: RadialStops['base']) =>
    `radial-gradient(89.42% 89.42% at 50% 10.58%, ${Stop1} 0%, ${Stop2} 100%)`
  return triple(gradient(stops.base), gradient(stops.hover), gradient(stops.active))
}

export function makeGlassTheme({ surface, effects }: NvxThemedPalette, fontColor: string): ButtonThemePair {
  const innerLight = inset(0, 0, 5, 0, 'rgba(255, 255, 255, 0.80)')
  const { shadow } = effects
  return alike({
    background: triple(surface.alpha.medium, surface.alpha.light),
    color: fontColor,
    shadow: {
      base: shadowList(innerLight, layer(0, 0, 1, 0, shadow.medium), layer(0, 2, 8, 0, shadow.heavy)),
      hover: shadowList(innerLight, layer(0, 0, 1, 0, shadow.medium), layer(0, 3, 12, 0, shadow.heaviest)),
      active: shadowList(innerLight, layer(0, 0, 1, 0, shadow.light), layer(0, 1, 5, 0, shadow.heavy)),
    },
    outline: outlineNone,
  })
}

export function makeRadialGrayTheme(palette: NvxThemedPalette, fontColor: string): ButtonThemePair {
  const { shadow, glow } = palette.effects
  const topLight = inset(0, 1, 2, 0.5, glow.heaviest)
  return alike({
    background: radialBackground(palette.element.button.elliptical.unselected),
    color: fontColor,
    shadow: {
      base: shadowList(
        layer(0, 0, 1, 0.5, shadow.heavy),
        layer(0, 1.5, 5, 0, shadow.medium),
        inset(0, -3, 10, 0, glow.light),
        topLight,
      ),
      hover: shadowList(
        layer(0, 1, 3, 0, shadow.light),
        layer(0, 0, 1, 0, shadow.light),
        layer(0, 4, 10, 0, shadow.medium),
        inset(0, -3, 10, 0, glow.medium),
        topLight,
      ),
      active: shadowList(
        layer(0, 0.5, 2, 0, shadow.medium),
        layer(0, 0, 3, 0, shadow.medium),
        inset(0, -3, 10, 0, glow.light),
        topLight,
      ),
    },
    outline: outlineNone,
  })
}

function makeRadialColoredTheme(stops: RadialStops, shadowThemeName: NvxThemeNameV2, color: string) {
  const shadow = CommonShadows[shadowThemeName].button.radialColored
  return alike({ background: radialBackground(stops), color, shadow, outline: outlineNone })
}

export function makeRadialGreenTheme(
  palette: NvxThemedPalette,
  shadowThemeName: NvxThemeNameV2,
  fontColor: string,
): ButtonThemePair {
  return makeRadialColoredTheme(palette.element.button.elliptical.selected, shadowThemeName, fontColor)
}

export function makeRadialRedTheme(
  palette: NvxThemedPalette,
  shadowThemeName: NvxThemeNameV2,
  fontColor: string,
): ButtonThemePair {
  return makeRadialColoredTheme(palette.element.button.elliptical.record, shadowThemeName, fontColor)
}

function glassAndRadialThemes(themeName: NvxThemeNameV2, fontColor: string, fontColorOnFill: string) {
  const palette = NvxColors[themeName]
  return {
    glass: makeGlassTheme(palette, fontColor),
    radialGray: makeRadialGrayTheme(palette, fontColor),
    radialGreen: makeRadialGreenTheme(palette, themeName, fontColorOnFill),
    radialRed: makeRadialRedTheme(palette, themeName, fontColorOnFill),
  }
}

/** A version-1 fill that is mixed towards another colour while pointed at and pressed. */
function oldTheme(color: string, fill: string, towards: string): ButtonThemePair {
  return oldThemeOf(color, triple(fill, mix(fill, 90, towards), mix(fill, 85, towards)))
}

function oldThemeOf(color: string, background: StateTriple, shadow = oldThemeBoxShadow): ButtonThemePair {
  return alike({ background, color, shadow, outline: outlineNone })
}

const sharedOldThemes = {
  cta: oldTheme(text.light, action.cta, modifier.dark),
  primary: oldTheme(text.light, action.primary, modifier.dark),
  primaryKelvista: oldTheme(text.light, action.kelvistaPrimary, modifier.dark),
  primaryPellin: oldThemeOf(text.dark, triple(pellinGradient, pellinGradientHover)),
  destructive: oldTheme(text.light, action.destructive, modifier.light),
}

/** The version-1 themes. Their glass and radial buttons borrow the palettes of the newer themes. */
export const oldThemes: Readonly<Record<'dawn' | 'dusk', ButtonThemeSet>> = {
  dawn: {
    ...sharedOldThemes,
    secondary: oldTheme(text.mediumDark, action.secondaryDawn, modifier.dark),
    tertiary: oldThemeOf(
      text.mediumDark,
      triple(global.transparent, atOpacity(modifier.dark, 10), atOpacity(modifier.dark, 15)),
    ),
    floating: oldThemeOf(
      text.mediumDark,
      triple(
        global.transparent,
        mix(action.primary, 90, text.light),
        mix(action.primary, 85, text.mediumDark),
      ),
      shadowNone,
    ),
    ...glassAndRadialThemes('light', text.mediumDark, text.light),
  },
  dusk: {
    ...sharedOldThemes,
    secondary: oldTheme(text.light, action.secondaryDusk, modifier.light),
    tertiary: oldThemeOf(
      text.light,
      triple(global.transparent, atOpacity(modifier.light, 20), atOpacity(modifier.light, 15)),
    ),
    floating: oldThemeOf(
      text.light,
      triple(
        global.transparent,
        mix(action.primary, 90, modifier.dark),
        mix(action.primary, 85, modifier.dark),
      ),
      shadowNone,
    ),
    ...glassAndRadialThemes('dark', text.light, text.light),
  },
}

function raisedShadow({ effects }: NvxThemedPalette, top: string, bottom: string): StateTriple {
  const { shadow } = effects
  const glow = [inset(0, 1.5, 3, 0, top), inset(0, -3, 10, 0, bottom)]
  return {
    base: shadowList(...glow, layer(0, 0, 1, 0, shadow.medium), layer(0, 1.5, 3, 0, shadow.heavy)),
    hover: shadowList(
      layer(0, 1, 3, 0, shadow.light),
      layer(0, 0, 1, 0, shadow.light),
      layer(0, 4, 10, 0, shadow.heavy),
      ...glow,
    ),
    active: shadowList(layer(0, 0.5, 3, 0, shadow.light), layer(0, 0.5, 2, 0, shadow.heavy), ...glow),
  }
}

function destructiveShadow({ effects }: NvxThemedPalette): StateTriple {
  const { shadow, glow } = effects
  const { top, bottom } = glow.destructiveButton
  const below = [layer(0, 0, 1, 0, shadow.medium), layer(0, 1.5, 3, 0, shadow.heavy)]
  return {
    base: shadowList(inset(0, 1.5, 3, 0, top), inset(0, -3, 10, 0, bottom), ...below),
    hover: shadowList(
      layer(0, 1, 3, 0, shadow.light),
      layer(0, 0, 1, 0, shadow.light),
      layer(0, 4, 10, 0, shadow.heavy),
      inset(0, 2, 5, 0, top),
    ),
    active: shadowList(inset(0, 1.5, 3, 0, top), inset(0, -2, 8, 0, bottom), ...below),
  }
}

function buildNewTheme(themeName: NvxThemeNameV2): ButtonThemeSet {
  const palette = NvxColors[themeName]
  const shadows = CommonShadows[themeName].button
  const { button } = palette.element
  const { glow } = palette.effects
  const raised = raisedShadow(palette, glow.light, glow.lightest)
  // A transparent button is flat until the pointer lifts it to the height of a secondary one.
  const tertiaryShadow = { ...shadows.secondary, base: 'none' }

  const filled = (fill: string): ButtonThemePair =>
    alike({
      background: triple(fill, mix(fill, 95, modifier.light), mix(fill, 90, modifier.dark)),
      color: palette.text.almostWhite,
      shadow: raised,
      outline: triple(mix(fill, 90, modifier.dark)),
    })
  const selectable = (
    { fill, border }: typeof button.secondary | typeof button.tertiary,
    shadow: StateTriple,
  ): ButtonThemePair => ({
    default: { background: fill, color: palette.text.medium, shadow, outline: border },
    selected: {
      background: fill.selected,
      color: palette.text.invert,
      shadow: shadows.secondary.selected,
      outline: border.selected,
    },
  })

  return {
    cta: filled(action.cta),
    primaryKelvista: filled(action.kelvistaPrimary),
    primaryPellin: alike({
      background: triple(pellinGradient, pellinGradientHover, pellinGradient),
      color: palette.text.almostBlack,
      shadow: raised,
      outline: triple(mix(brand.hostingService, 90, modifier.dark)),
    }),
    primary: alike({
      background: button.primary.fill,
      color: palette.text.almostBlack,
      shadow: raisedShadow(palette, glow.primaryButton.top, glow.primaryButton.bottom),
      outline: button.primary.border,
    }),
    secondary: selectable(button.secondary, shadows.secondary),
    tertiary: selectable(button.tertiary, tertiaryShadow),
    destructive: alike({
      background: button.destructive.fill,
      color: palette.text.almostWhite,
      shadow: destructiveShadow(palette),
      outline: button.destructive.border,
    }),
    floating: alike({
      background: triple(global.transparent, button.primary.fill.hover, button.primary.fill.active),
      color: palette.text.medium,
      shadow: shadowNone,
      outline: triple('transparent'),
    }),
    ...glassAndRadialThemes(themeName, palette.text.medium, palette.text.almostWhite),
  }
}

const newThemes: Partial<Record<NvxThemeNameV2, ButtonThemeSet>> = {}

/** A version-2 theme, built when it is first asked for. */
export function getNewTheme(themeName: NvxThemeNameV2): ButtonThemeSet {
  newThemes[themeName] ??= buildNewTheme(themeName)
  return newThemes[themeName]
}

export function getButtonTheme(
  themeName: NvxThemeNameV1V2,
  buttonType: NvxButtonType,
  isSelected: boolean,
): ButtonTheme {
  const isOld = themeName === 'dawn' || themeName === 'dusk'
  const pair = (isOld ? oldThemes[themeName] : getNewTheme(themeName))[buttonType]
  return isSelected ? pair.selected : pair.default
}
