import { useEffect } from 'react'
import { Settings } from '../../foundation/settings/Settings'
import { useSettingsStore } from '../../stores/useSettingsStore'
import { useUiOptionsStore } from '../../stores/useUiOptionsStore'
import { useWindowDimensions } from '../../stores/useWindowDimensions'

const shownMilliseconds = 5000

/** Whether the first scene's button explains itself unasked: once, when the first script is begun. */
export function useFirstTimeHelp(isFirstScene: boolean): boolean {
  const isDue = useSettingsStore(state => state.showCreateAudioPrompt) && isFirstScene
  const isShown = useUiOptionsStore(state => state.scriptingMode) && isDue
  useEffect(() => {
    if (!isShown) return
    const timer = setTimeout(() => {
      Settings.showCreateAudioPrompt = false
    }, shownMilliseconds)
    return () => clearTimeout(timer)
  }, [isShown])
  // It would cover the flyout that it points to.
  return useWindowDimensions(state => isShown && state.createFlyoutOpenIndex < 0)
}
