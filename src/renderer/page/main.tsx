import './bridge/installBridge'
import { fontsLoaded } from './loadFonts'

// The fonts are on their way while all else loads.

import { createRoot } from 'react-dom/client'
import { initAnalytics } from '../foundation/cloud/analytics'
import { startPageCrashReporter } from '../foundation/cloud/reporting/startPageCrashReporter'
import sharedStyles from '../resources/sharedStyles.module.css'
import { defineStyleVariables } from '../resources/styleVariables'
import { AppLoadingWrapper } from './AppLoadingWrapper'
import { registerPageErrorHandlers } from './errorHandlers'
import './globalStyle.css'
import { SvgDefs } from './SvgDefs'

startPageCrashReporter()
initAnalytics()
registerPageErrorHandlers()
try {
  defineStyleVariables(document.documentElement)
  document.body.className = sharedStyles.lightScrollbarStyles!
  // Texts are measured, so nothing may be drawn before.
  await fontsLoaded
  const root = document.getElementById('app')
  if (root) {
    createRoot(root).render(
      <>
        <AppLoadingWrapper />
        <SvgDefs />
      </>,
    )
  }
} catch (error) {
  console.error('Error in startup', error)
  throw error
}
