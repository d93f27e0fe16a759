import { createRequire } from 'node:module'
import { palette } from '../../renderer/resources/palette'
import type { ShellAppearance } from '../../shell/Shell'

const require = createRequire(import.meta.url)

/** Native dialogs and context menus in the application's colours and font. */
export function createShellAppearance(): ShellAppearance {
  return {
    background: palette.mainVoxBgDark,
    raised: palette.mainVoxBgLight,
    text: '#FFFFFF',
    // The palette's own dimmed whites are too faint to read whole sentences in.
    dimmed: '#BFC4D4',
    accent: palette.accentYellow,
    accentText: palette.modalDarkBackground,
    // Context menus open in the editor's page, which knows this font by the second name.
    font: "Figtree, 'Proxima-Nova-Regular', 'Segoe UI', system-ui, sans-serif",
    fontFaces: findFontFaces(),
  }
}

function findFontFaces() {
  try {
    return ['400', '600'].map(weight => ({
      family: 'Figtree',
      weight,
      file: require.resolve(`@fontsource/figtree/files/figtree-latin-${weight}-normal.woff2`),
    }))
  } catch {
    // The system's own font serves as well.
    return []
  }
}
