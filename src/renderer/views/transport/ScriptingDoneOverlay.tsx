/*
 * Draws an outline with a gradient across the window's width, with a tab in its middle, and adds a
 * button that sends 'toggleScriptingMode'. It renders nothing while the create flyout is open.
 */
import { useId } from 'react'
import { CheckMark } from '../../chrome/pictures/dropdownPictures'
import { localCommandSender } from '../../foundation/commands/commandBus'
import { strings } from '../../resources/strings'
import { scriptingGradientColors } from '../../resources/visualConstants'
import { useWindowDimensions } from '../../stores/useWindowDimensions'
import { SimpleButton } from '../../stylekit/SimpleButton'
import { buildTabPath, scriptingDoneOverlayHeight, tabWidth } from '../scenes/buildTabPath'
import styles from './ScriptingDoneOverlay.module.css'

/** The way out of scripting mode: a tab that rises from the control panel, along a line across the window. */
export function ScriptingDoneOverlay() {
  const width = useWindowDimensions(state => state.windowSize.width)
  const isFlyoutOpen = useWindowDimensions(state => state.createFlyoutOpenIndex >= 0)
  // The gradient needs an id of its own in the page, and CSS.escape makes the generated one fit
  // for a url() reference. The hook stands above the early return because React needs the same
  // hooks in each render.
  const gradientId = useId()
  // Where the flyout just fits, the tab would lie on its buttons.
  if (isFlyoutOpen) return null
  const height = scriptingDoneOverlayHeight
  // The tab is centred: in a window 1000 wide, a tab of 200 would run from 400 to 600.
  const outline = buildTabPath(0, width, (width - tabWidth) / 2, (width + tabWidth) / 2, height, 0)
  return (
    <div className={styles.overlay} style={{ height }}>
      <svg width={width} height={height} aria-hidden={true}>
        <linearGradient id={gradientId}>
          {scriptingGradientColors.map((color, index, { length }) => (
            <stop key={color} offset={index / (length - 1)} stopColor={color} />
          ))}
        </linearGradient>
        <path d={outline} stroke={`url(#${CSS.escape(gradientId)})`} />
      </svg>
      <SimpleButton buttonType="dark" onClick={localCommandSender('toggleScriptingMode')}>
        <CheckMark />
        {strings.doneScriptingButton}
      </SimpleButton>
    </div>
  )
}
