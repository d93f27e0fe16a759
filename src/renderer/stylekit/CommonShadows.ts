/*
 * Builds box shadows out of the shadow and glow colours of a palette. One recipe runs once for
 * each semantic theme when the module loads, so the themes differ in colour but share offsets,
 * blurs and layer order. For the variable theme the colours are `var(...)` references, which the
 * browser resolves later.
 */
import type { NvxThemeNameV2 } from './enumerations'
import { NvxColors, type NvxThemedPalette } from './NvxColors'
import { inset, layer, type StateTriple, shadowList } from './shadowList'

/**
 * Reads nothing but `effects` from the palette. The result's inferred type is also the type of
 * `CommonShadows`, so a shadow added here appears in every theme at once.
 */
function makeShadows({ effects: { shadow, glow } }: NvxThemedPalette) {
  // Serves both the hover state of secondary buttons and that of tabs; a change made here shows in
  // both.
  const raisedHover = shadowList(
    inset(0, -3, 10, 0, glow.heaviest),
    inset(0, 1, 4, 0, glow.heaviest),
    layer(0, 1, 3, 0, shadow.light),
    layer(0, 0, 1, 0, shadow.light),
    layer(0, 4, 10, 0, shadow.medium),
  )
  // A selected secondary button uses this list for `base` and for `active`, so pressing it drops
  // the hover shadow and returns to the resting one.
  const selectedResting = shadowList(
    layer(0, 0, 1, 0, shadow.medium),
    layer(0, 1.5, 3, 0, shadow.heavy),
    inset(0, 1.5, 3, 0, glow.selected.button.top),
    inset(0, -3, 10, 0, glow.selected.button.bottom),
  )
  // Only objects marked `satisfies StateTriple` are checked for that shape; `tab` has a
  // `container` entry instead of a base state, and popovers and modals have one list each.
  return {
    button: {
      secondary: {
        base: shadowList(
          inset(0, -3, 10, 0, glow.heaviest),
          inset(0, 1, 2, 0.5, glow.heaviest),
          layer(0, 0, 1, 0.5, shadow.medium),
          layer(0, 1.5, 5, 0, shadow.light),
        ),
        hover: raisedHover,
        active: shadowList(
          inset(0, -3, 10, 0, glow.heavy),
          inset(0, 1, 4, 0, glow.heavy),
          layer(0, 0.5, 2, 0, shadow.medium),
          layer(0, 0, 3, 0, shadow.medium),
        ),
        selected: {
          base: selectedResting,
          hover: shadowList(
            layer(0, 1, 3, 0, shadow.light),
            layer(0, 4, 10, 0, shadow.heavy),
            inset(0, 2, 5, 0, glow.destructiveButton.top),
          ),
          active: selectedResting,
        } satisfies StateTriple,
      },
      radialColored: {
        base: shadowList(
          inset(0, 2, 8, 0, glow.light),
          layer(0, 0, 1, 0, shadow.medium),
          layer(0, 2, 8, 0, shadow.medium),
        ),
        hover: shadowList(
          layer(0, 4, 10, 0, shadow.medium),
          inset(0, 2, 7, 0, glow.light),
          layer(0, 0, 1, 0, shadow.medium),
        ),
        active: shadowList(
          inset(0, 2, 7, 0, glow.light),
          layer(0, 0, 1, 0, shadow.medium),
          layer(0, 2, 8, 0, shadow.medium),
        ),
      } satisfies StateTriple,
    },
    tab: {
      active: shadowList(
        inset(0, -3, 10, 0, glow.tab.bottom),
        inset(0, 1, 4, 0, glow.tab.top),
        layer(0, 1, 3, 0, shadow.light),
        layer(0, 4, 10, 0, shadow.medium),
      ),
      container: shadowList(
        layer(0, 0, 4, 0, glow.heavy),
        inset(0, 0, 4, 0, shadow.lightest),
        inset(0, 4, 12, 0, shadow.light),
      ),
      hover: raisedHover,
    },
    popover: shadowList(
      layer(0, 10, 24, 0, shadow.light),
      layer(0, 0, 6, 0, shadow.light),
      layer(0, 0, 2, 0, shadow.heavy),
      inset(0, 0, 3, 0, glow.light),
    ),
    modal: shadowList(
      inset(0, 0, 3, 0, glow.medium),
      layer(0, 24, 92, 0, shadow.heavy),
      layer(0, 0, 12, 0, shadow.light),
      layer(0, 0, 3, 0, shadow.medium),
    ),
  }
}

/** The shadow lists that buttons, tabs, popovers and modals share, for each semantic theme. */
export const CommonShadows: Record<NvxThemeNameV2, ReturnType<typeof makeShadows>> = {
  light: makeShadows(NvxColors.light),
  dark: makeShadows(NvxColors.dark),
  variable: makeShadows(NvxColors.variable),
}
