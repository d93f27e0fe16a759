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

/** They arrive while the modules after this one load. Without one of them the page uses the system's. */
export const fontsLoaded = loadFonts().catch(error => console.warn('Some fonts did not load', error))
