import './bridge/installBridge'
import { fontsLoaded } from './loadFonts'

// The fonts are on their way while all else loads.

import { createRoot } from 'react-dom/client'
import { watchOnlineStatus } from '../foundation/cloud/onlineStatus'
import { startPageCrashReporter } from '../foundation/cloud/reporting/startPageCrashReporter'
import { verbolo_analytics_default } from '../foundation/cloud/verboloAnalytics'
import sharedStyles from '../resources/sharedStyles.module.css'
import { defineStyleVariables } from '../resources/styleVariables'
import { AppLoadingWrapper } from './AppLoadingWrapper'
import { ErrorBoundary } from './ErrorBoundary'
import { registerPageErrorHandlers } from './errorHandlers'
import './globalStyle.css'
import { SvgDefs } from './SvgDefs'

const crashReporter = startPageCrashReporter()
verbolo_analytics_default.initAnalytics()
registerPageErrorHandlers()
// The window waits for it, so it runs while the fonts load and the editor is made.
const firstOnlineCheck = watchOnlineStatus()
try {
  defineStyleVariables(document.documentElement)
  document.body.className = sharedStyles.lightScrollbarStyles!
  // Texts are measured, so nothing may be drawn before.
  await fontsLoaded
  const root = document.getElementById('app')
  if (root) {
    createRoot(root).render(
      <>
        <ErrorBoundary name="index" client={crashReporter}>
          <AppLoadingWrapper firstOnlineCheck={firstOnlineCheck} />
        </ErrorBoundary>
        <SvgDefs />
      </>,
    )
  }
} catch (error) {
  console.error('Error in startup', error)
  throw error
}
