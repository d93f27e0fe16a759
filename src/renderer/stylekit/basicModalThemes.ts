import { CommonShadows } from './CommonShadows'
import type { NvxThemeNameV1V2, NvxThemeNameV2 } from './enumerations'
import { NvxColors } from './NvxColors'
import { NvxStyles } from './NvxStyles'

export interface ModalTheme {
  readonly window: { readonly background: string; readonly color: string; readonly shadow: string }
  readonly header: {
    readonly background: string
    readonly color: string
    readonly shadow?: string
    readonly borderBottomColor?: string
    /** Inset in its own padded box, with all corners rounded. */
    readonly useNewHeader: boolean
  }
  readonly loadingOverlay: string
}

const { text, ui } = NvxStyles.color

function createV2Theme(themeName: NvxThemeNameV2): ModalTheme {
  const palette = NvxColors[themeName]
  const { background, header } = palette.surface.modal
  const color = palette.text.medium
  return {
    window: { background, color, shadow: CommonShadows[themeName].modal },
    header: {
      background: header,
      color,
      shadow: `0 0 4px 0 ${palette.effects.shadow.lightest}`,
      useNewHeader: true,
    },
    loadingOverlay: palette.surface.solid.dark,
  }
}

export const basicModalThemes: Readonly<Record<NvxThemeNameV1V2, ModalTheme>> = {
  dawn: {
    window: { background: ui.dawn.light, color: text.mediumDark, shadow: '0 0 1rem rgba(0,0,0,.2)' },
    header: {
      background: ui.dawn.lightMedium,
      color: text.mediumDark,
      borderBottomColor: ui.dawn.mediumDark,
      useNewHeader: false,
    },
    loadingOverlay: ui.dawn.lightMedium,
  },
  dusk: {
    window: { background: ui.dusk.medium, color: text.light, shadow: '0 0 1rem rgba(0,0,0,.2)' },
    header: {
      background: ui.dusk.mediumDark,
      color: text.light,
      borderBottomColor: ui.dusk.dark,
      useNewHeader: false,
    },
    loadingOverlay: ui.dusk.dark,
  },
  light: createV2Theme('light'),
  dark: createV2Theme('dark'),
  variable: createV2Theme('variable'),
}
