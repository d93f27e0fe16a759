import { scriptItemStyling } from '../resources/visualConstants'

const families = ['Proxima-Nova-Semibold', 'Proxima-Nova-Light', 'Proxima-Nova-Bold', 'Proxima-Nova-Regular']

/** All letters of the script's font, because its words are measured only once; of the others the Latin ones. */
function loadFonts(): Promise<unknown> {
  const scriptFonts = [...document.fonts].filter(({ family }) =>
    family.includes(scriptItemStyling.fontFamily),
  )
  return Promise.all([
    ...families.map(family => document.fonts.load(`normal 22px "${family}"`)),
    ...scriptFonts.map(font => font.load()),
  ])
}

/**
 * While the computer joins or leaves a network, the browser gives up requests, even those to this machine, and doesn't
 * ask for a lost font again. The next load does; without a font even then, the page uses the system's.
 */
function loadPageAgain(error: unknown): Promise<never> | undefined {
  console.warn('Some fonts did not load', error)
  const [{ type }] = performance.getEntriesByType('navigation') as [PerformanceNavigationTiming]
  if (type === 'reload') return undefined
  location.reload()
  return new Promise(() => {})
}

/** Begun here, so that the fonts arrive while the modules after this one load. */
export const fontsLoaded = loadFonts().catch(loadPageAgain)
