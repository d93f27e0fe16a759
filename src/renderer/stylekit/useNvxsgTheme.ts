import { create } from 'zustand'
import { NvxThemeNameV1V2 } from './enumerations'

export const NvxsgDefaultGlobalTheme = NvxThemeNameV1V2.dawn

/** The theme of every control that names none itself. */
export const useNvxsgThemeProvider = create<NvxThemeNameV1V2>()(() => NvxsgDefaultGlobalTheme)

/** A component's theme: its own `themeName`, else the global one. */
export function useNvxsgTheme(themeName?: NvxThemeNameV1V2): NvxThemeNameV1V2 {
  const globalTheme = useNvxsgThemeProvider()
  return themeName ?? globalTheme
}
