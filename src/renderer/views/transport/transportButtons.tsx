/*
 * Buttons for playback that each hand a command name to CommandButton and have no click handlers
 * of their own. Only PlayPauseButton reads a store, to know which of its two faces to show.
 */
import { CommandButton } from '../../chrome/controls/CommandButton'
import { JumpEndGlyph, JumpStartGlyph, PauseGlyph, PlayGlyph } from '../../chrome/pictures/transportPictures'
import { classNames } from '../../foundation/screen/interfaceConstants'
import { useUiOptionsStore } from '../../stores/useUiOptionsStore'
import styles from './transportButtons.module.css'

const { playButton, pauseButton } = classNames.testClasses.controlPanelButtons

export const JumpStartButton = () => (
  <CommandButton command="jumpToStart" className={styles.button}>
    <JumpStartGlyph />
  </CommandButton>
)

export const JumpEndButton = () => (
  <CommandButton command="jumpToEnd" className={styles.button}>
    <JumpEndGlyph />
  </CommandButton>
)

export function PlayPauseButton() {
  // Command, test class and glyph all turn on this one value, so they can't disagree: while
  // playing, the button offers 'pause'.
  const isPlaying = useUiOptionsStore(state => state.isPlaying)
  return (
    <CommandButton
      command={isPlaying ? 'pause' : 'play'}
      toggleCommand="togglePlayPause"
      className={`${styles.button} ${isPlaying ? pauseButton : playButton}`}
    >
      {isPlaying ? <PauseGlyph /> : <PlayGlyph />}
    </CommandButton>
  )
}
