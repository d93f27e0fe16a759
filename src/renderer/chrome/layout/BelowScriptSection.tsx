import { memo } from 'react'

/** The lower part of the window, which is as high as its panels. */
export const BelowScriptSection = memo(function BelowScriptSection() {
  return <div />
})
