/*
 * Holds each semantic colour as a light and dark pair in one nested tree and derives three
 * palettes of the same shape from it. A recursive walk replaces each pair with a single string,
 * chosen by a callback: the first entry, the second entry, or a CSS variable reference made from
 * the names on the way to the pair. The palette type is computed from the same tree, so names,
 * types and variables can't drift apart. All of this happens once, when the module loads, and
 * `NvxColors` then offers the palettes by theme name.
 */
import type { NvxThemeNameV2 } from './enumerations'
import { NvxColorPrimitives } from './NvxColorPrimitives'

/**
 * These are the raw colour scales, indexed by step, with translucent variants under
 * `neutral.alpha`. Apart from a few literal `rgba` glows, the tree below takes its colours from
 * them, so a changed primitive reaches every semantic colour that uses it.
 */
const { neutral, sky, fern, slime, cardinal, berry, sunrise, violet } = NvxColorPrimitives

/**
 * The position decides the theme: index 0 is light and index 1 is dark. Swapping the two still
 * compiles, as both are strings. `border.strong`, for instance, is `neutral[300]` in the light
 * theme and `neutral[700]` in the dark one.
 */
type ColorPair = readonly [light: string, dark: string]

/**
 * For colours that don't change with the theme. The entry still has to be a pair, since the walk
 * recognises a leaf by its being an array and would descend into a bare string as if it were a
 * branch.
 */
function both(color: string): ColorPair {
  return [color, color]
}

/** Every semantic colour, light theme first. */
const colorPairs = {
  text: {
    strong: [neutral[900], neutral.white],
    medium: [neutral[800], neutral[100]],
    weak: [neutral[700], neutral[300]],
    weaker: [neutral[600], neutral[400]],
    invert: [neutral[50], neutral[1100]],
    almostWhite: both(neutral[50]),
    almostBlack: both(neutral[1100]),
    hyperlinkGreen: [slime[900], slime[600]],
    violet: [violet[500], violet[200]],
    sky: [sky[700], sky[300]],
    fern: [fern[700], fern[300]],
    berry: [berry[600], berry[200]],
    sunrise: [sunrise[1100], sunrise[600]],
    cardinal: [cardinal[500], cardinal[200]],
  },
  surface: {
    modal: {
      background: [neutral[200], neutral[1100]],
      header: [neutral.white, neutral[800]],
    },
    solid: {
      base: [neutral.white, neutral.black],
      darker: [neutral[100], neutral[1200]],
      dark: [neutral[50], neutral[1100]],
      light: [neutral.white, neutral[1000]],
      lighter: [neutral.white, neutral[900]],
    },
    alpha: {
      darker: [neutral.alpha[100][850], neutral.alpha.black[800]],
      dark: [neutral.alpha[50][750], neutral.alpha[1100][750]],
      medium: [neutral.alpha.white[600], neutral.alpha[1000][600]],
      light: [neutral.alpha.white[850], neutral.alpha[1000][850]],
      invert: [neutral.alpha[1100][750], neutral.alpha.white[800]],
    },
    modifier: {
      lighten: [neutral.alpha.white[600], neutral.alpha.white[75]],
      darken: [neutral.alpha.black[50], neutral.alpha.black[200]],
      darker: [neutral.alpha.black[150], neutral.alpha.black[500]],
      raised: [neutral.alpha.white[800], neutral.alpha.black[500]],
      invert: [neutral.alpha.black[100], neutral.alpha.white[75]],
    },
  },
  element: {
    button: {
      primary: {
        fill: {
          base: both(slime[500]),
          hover: both(slime[400]),
          active: both(slime[600]),
        },
        border: {
          base: [slime[600], slime[300]],
          hover: [slime[500], slime[200]],
          active: [slime[700], slime[500]],
        },
      },
      secondary: {
        fill: {
          base: [neutral[50], neutral[900]],
          hover: [neutral.white, neutral[800]],
          active: [neutral[75], neutral[1000]],
          selected: {
            base: [neutral[900], neutral[300]],
            hover: [neutral[800], neutral[100]],
            active: [neutral[1100], neutral[400]],
          },
        },
        border: {
          base: [neutral.white, neutral.alpha.black[0]],
          hover: [neutral.white, neutral.alpha.black[0]],
          active: [neutral.white, neutral.alpha.black[0]],
          selected: {
            base: [neutral[800], neutral.alpha.white[950]],
            hover: [neutral[750], neutral.white],
            active: [neutral[1100], neutral.alpha.white[500]],
          },
        },
      },
      tertiary: {
        fill: {
          base: [neutral.alpha.white[0], neutral.alpha.black[0]],
          hover: [neutral[50], neutral[1000]],
          active: [neutral[100], neutral[1100]],
          selected: {
            base: [neutral[900], neutral[300]],
            hover: [neutral[800], neutral[100]],
            active: [neutral[1100], neutral[400]],
          },
        },
        border: {
          base: [neutral.alpha.white[0], neutral.alpha.black[0]],
          hover: [neutral.white, neutral[900]],
          active: [neutral.white, neutral.alpha.black[200]],
          selected: {
            base: [neutral[800], neutral.alpha.white[950]],
            hover: [neutral[750], neutral.white],
            active: [neutral[1100], neutral.alpha.white[500]],
          },
        },
      },
      elliptical: {
        unselected: {
          base: {
            Stop1: [neutral.white, neutral[700]],
            Stop2: [neutral[200], neutral[900]],
          },
          hover: {
            Stop1: [neutral.white, neutral[600]],
            Stop2: [neutral[200], neutral[800]],
          },
          active: {
            Stop1: [neutral[50], neutral[800]],
            Stop2: [neutral[200], neutral[900]],
          },
        },
        selected: {
          base: {
            Stop1: [fern[400], fern[700]],
            Stop2: [fern[600], fern[800]],
          },
          hover: {
            Stop1: [fern[300], fern[600]],
            Stop2: [fern[600], fern[700]],
          },
          active: {
            Stop1: [fern[500], fern[800]],
            Stop2: [fern[700], fern[900]],
          },
        },
        record: {
          base: {
            Stop1: [cardinal[400], cardinal[700]],
            Stop2: [cardinal[600], cardinal[800]],
          },
          hover: {
            Stop1: [cardinal[400], cardinal[600]],
            Stop2: [cardinal[500], cardinal[700]],
          },
          active: {
            Stop1: [cardinal[500], cardinal[800]],
            Stop2: [cardinal[700], cardinal[900]],
          },
        },
      },
      destructive: {
        fill: {
          base: both(cardinal[500]),
          hover: both(cardinal[400]),
          active: both(cardinal[600]),
        },
        border: {
          base: [neutral.alpha.black[300], neutral.alpha.white[0]],
          hover: [neutral.alpha.black[200], neutral.alpha.white[250]],
          active: [neutral.alpha.black[300], neutral.alpha.white[0]],
        },
      },
    },
    slider: {
      thumb: {
        base: [neutral[50], neutral[100]],
        hover: both(neutral.white),
        pressed: both(neutral[100]),
      },
      fill: [neutral[500], neutral[400]],
      track: {
        base: [neutral[200], neutral[700]],
        hover: [neutral[100], neutral[600]],
      },
    },
    select: {
      fill: [neutral.white, neutral[900]],
      border: {
        unchecked: [neutral.alpha.black[200], neutral.alpha.white[200]],
        checked: [neutral.alpha.black[200], neutral.alpha.white[200]],
      },
      active: {
        base: both(slime[800]),
        hover: both(slime[600]),
      },
      checked: {
        background: {
          base: [neutral[800], neutral[200]],
          hover: [neutral[600], neutral[50]],
        },
        border: {
          base: [neutral.alpha.black[200], neutral.alpha.white[950]],
          hover: [neutral.alpha.black[200], neutral.alpha.white[950]],
        },
      },
      unchecked: {
        background: {
          base: [neutral.white, neutral[900]],
        },
        border: {
          base: [neutral.alpha.black[200], neutral.alpha.white[700]],
          hover: [neutral.alpha.black[200], neutral.alpha.white[800]],
        },
      },
    },
    tab: {
      base: [neutral.alpha.white[0], neutral.alpha.black[0]],
      hover: [neutral.white, neutral[1000]],
      activeStop1: [neutral[800], neutral[700]],
      activeStop2: [neutral[1200], neutral[1000]],
      activeHoverStop1: both(neutral[700]),
      activeHoverStop2: [neutral[1100], neutral[900]],
      active: {
        secondary: [neutral[50], neutral[1000]],
        tertiary: [neutral[700], neutral[100]],
      },
    },
  },
  border: {
    stronger: [neutral[400], neutral[600]],
    strong: [neutral[300], neutral[700]],
    medium: [neutral[200], neutral[800]],
    weak: [neutral[100], neutral[900]],
    weaker: [neutral[50], neutral[1000]],
    accent: {
      gradientStop1: both(berry[400]),
      gradientStop2: both(violet[700]),
    },
  },
  effects: {
    shadow: {
      lightest: [neutral.alpha.black[50], neutral.alpha.black[100]],
      light: [neutral.alpha.black[100], neutral.alpha.black[200]],
      medium: [neutral.alpha.black[150], neutral.alpha.black[300]],
      heavy: [neutral.alpha.black[200], neutral.alpha.black[400]],
      heaviest: [neutral.alpha.black[300], neutral.alpha.black[500]],
    },
    glow: {
      lightest: [neutral.alpha.white[150], neutral.alpha.white[25]],
      light: [neutral.alpha.white[300], neutral.alpha.white[50]],
      medium: [neutral.alpha.white[450], neutral.alpha.white[75]],
      heavy: [neutral.alpha.white[600], neutral.alpha.white[75]],
      heaviest: [neutral.white, neutral.alpha.white[75]],
      primaryButton: {
        top: both('rgba(188, 255, 135, 0.75)'),
        bottom: both('rgba(127, 255, 212, 0.30)'),
      },
      tab: {
        top: [neutral.alpha.white[250], neutral.alpha.white[100]],
        bottom: [neutral.alpha.white[250], neutral.alpha.white[50]],
      },
      destructiveButton: {
        top: [neutral.alpha.white[500], neutral.alpha.white[200]],
        bottom: [neutral.alpha.white[300], neutral.alpha.white[150]],
      },
      action: {
        button: {
          top: both(neutral.alpha.white[500]),
          bottom: both(neutral.alpha.white[250]),
        },
      },
      selected: {
        button: {
          top: [neutral.alpha.white[300], neutral.alpha.white[950]],
          bottom: [neutral.alpha.white[300], neutral.alpha.white[700]],
        },
      },
    },
  },
  status: {
    info: {
      dark: both(sky[700]),
      base: both(sky[500]),
      light: both(sky[400]),
      elevated: both(sky[50]),
    },
    caution: {
      dark: both(sunrise[900]),
      base: both(sunrise[500]),
      light: both(sunrise[400]),
      elevated: both(sunrise[200]),
    },
    danger: {
      dark: both(cardinal[700]),
      base: both(cardinal[500]),
      light: both(cardinal[400]),
      elevated: both(cardinal[200]),
    },
    success: {
      dark: both(fern[800]),
      base: both(fern[600]),
      light: both(fern[500]),
      elevated: both(fern[100]),
    },
  },
  accent: {
    slime: both(slime[500]),
    berry: both(berry[500]),
    violet: both(violet[500]),
    gradient: {
      violet: {
        light: [violet[300], violet[100]],
        dark: [violet[800], violet[600]],
      },
      sky: {
        light: [sky[500], sky[300]],
        dark: [sky[700], sky[600]],
      },
      fern: {
        light: [fern[500], fern[300]],
        dark: [fern[700], fern[600]],
      },
      berry: {
        light: [berry[400], berry[100]],
        dark: [berry[800], berry[500]],
      },
      sunrise: {
        light: [sunrise[700], sunrise[600]],
        dark: both(sunrise[900]),
      },
      cardinal: {
        light: [cardinal[400], cardinal[300]],
        dark: [cardinal[500], cardinal[400]],
      },
    },
  },
} satisfies ColorTree

/**
 * A node is either a pair or another level of names, to any depth. The tree is checked with
 * `satisfies` and not annotated with this type, because an annotation would widen it to arbitrary
 * names, and a misspelt colour would no longer be a compile error for those who read the palettes.
 */
interface ColorTree {
  [name: string]: ColorPair | ColorTree
}

/**
 * Mirrors at type level what `resolve` does at run time: a pair becomes a string, and anything
 * else is mapped again one level down. `text.strong` thus has the type string, while
 * `element.button.primary.fill` stays an object with `base`, `hover` and `active`. The two must
 * change together, because the results of `resolve` are cast to this type and the compiler doesn't
 * compare them.
 */
type Resolved<Tree> = {
  readonly [Name in keyof Tree]: Tree[Name] extends ColorPair ? string : Resolved<Tree[Name]>
}

/** The shape that every semantic theme has. */
export type NvxThemedPalette = Resolved<typeof colorPairs>

/**
 * Walks the tree depth first and builds a new one, leaving the input as it is. The callback
 * receives each pair along with the full list of names that lead to it, the pair's own name
 * included. Callers leave `path` out, as it serves the recursion and starts empty at the root. The
 * return type is just `object`, since the exact shape can't be followed through `Object.entries`,
 * which is why each caller casts the result.
 */
function resolve(
  tree: ColorTree,
  color: (pair: ColorPair, path: string[]) => string,
  path: string[] = [],
): object {
  // Rebuilds the level from its name and value entries, so names and their order carry over
  // unchanged, and a level without entries gives an empty object.
  return Object.fromEntries(
    Object.entries(tree).map(([name, value]) => {
      // A new array for each entry keeps siblings apart; pushing onto `path` would let the names
      // of earlier entries leak into later ones. For `text.strong` the list grows from [] to
      // ["text"] and then ["text", "strong"], which the variable palette turns into
      // `var(--nvxsg-color-text-strong)`.
      const here = [...path, name]
      // Pairs and branches are both objects at run time, so the array test is what ends the
      // recursion. Without it a pair would be walked as a level with the names "0" and "1". The
      // casts are needed because `Array.isArray` doesn't narrow a readonly tuple cleanly out of
      // the union.
      return [
        name,
        Array.isArray(value) ? color(value as ColorPair, here) : resolve(value as ColorTree, color, here),
      ]
    }),
  )
}

/**
 * Takes the first entry of each pair. This is independent of tree keys that happen to be called
 * `light` or `dark`: `accent.gradient.violet.dark` exists in both themes, as `violet[800]` here
 * and as `violet[600]` in the dark palette.
 */
export const lightTheme = resolve(colorPairs, ([light]) => light) as NvxThemedPalette
/**
 * The leading comma skips the light entry. The cast holds because the palette type is derived from
 * the very tree that is passed in.
 */
export const darkTheme = resolve(colorPairs, ([, dark]) => dark) as NvxThemedPalette

/** Refers to style variables that the page would define, and holds no colours of its own. */
export const NvxThemeVariableValues = resolve(
  colorPairs,
  (_, path) => `var(--nvxsg-color-${path.join('-')})`,
) as NvxThemedPalette

/**
 * The `Record` type demands a palette for each name in `NvxThemeNameV2`, so a new theme name fails
 * to compile until it is added here. The names "dawn" and "dusk" are not keys of this table, and
 * code that accepts them has to handle them before indexing it, as `getSpinnerTheme` does.
 */
export const NvxColors: Record<NvxThemeNameV2, NvxThemedPalette> = {
  light: lightTheme,
  dark: darkTheme,
  variable: NvxThemeVariableValues,
}
