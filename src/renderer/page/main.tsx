import './bridge/installBridge'
import { createRoot } from 'react-dom/client'
import sharedStyles from '../resources/sharedStyles.module.css'
import { defineStyleVariables } from '../resources/styleVariables'
import { scriptItemStyling } from '../resources/visualConstants'
import { App } from './App'
import { registerPageErrorHandlers } from './errorHandlers'
import './globalStyle.css'
import { SvgDefs } from './SvgDefs'

/** Texts are measured in these families, so nothing may be drawn before they have loaded. */
const families = [
  'Proxima-Nova-Semibold',
  'Proxima-Nova-Light',
  'Proxima-Nova-Bold',
  'Proxima-Nova-Regular',
  'HelveticaNow',
]

registerPageErrorHandlers()
try {
  defineStyleVariables(document.documentElement)
  document.body.className = sharedStyles.lightScrollbarStyles!
  await Promise.all(families.map(family => document.fonts.load(`normal 22px "${family}"`)))
  // That loads Latin letters alone. The script's words are measured once, so all letters of their font must be there.
  const scriptFonts = [...document.fonts].filter(({ family }) =>
    family.includes(scriptItemStyling.fontFamily),
  )
  await Promise.all(scriptFonts.map(font => font.load()))
  const root = document.getElementById('app')
  if (root) {
    createRoot(root).render(
      <>
        <App />
        <SvgDefs />
      </>,
    )
  }
} catch (error) {
  console.error('Error in startup', error)
  throw error
}
