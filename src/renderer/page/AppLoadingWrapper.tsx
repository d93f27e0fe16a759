import { useEffect } from 'react'
import { initializeProjectEditor } from '../editor/initializeProjectEditor'
import { useProjectStore } from '../editor/useProjectStore'
import { App, type AppProps } from './App'

/** Nothing is drawn before the editor exists, so no view has to do without it. */
export function AppLoadingWrapper(props: AppProps) {
  const readyToRender = useProjectStore(state => state.readyToRender)
  useEffect(() => void initializeProjectEditor(), [])
  return readyToRender ? <App {...props} /> : null
}
