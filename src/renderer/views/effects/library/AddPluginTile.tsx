/*
 * Shows the tile that adds a plug-in from a file, with the warning in between unless it is
 * suppressed. Choosing the file is left to the loadVstFromFile command. The commands
 * startRegisterVst and endRegisterVst then switch the spinner and block the tile meanwhile, and
 * isLoadingDrop can show the spinner as well.
 */
import { useEffect, useState } from 'react'
import { createPortal } from 'react-dom'
import {
  registerHandlers,
  sendLocalCommand,
  unregisterHandlers,
} from '../../../foundation/commands/commandBus'
import { Settings } from '../../../foundation/settings/Settings'
import { strings } from '../../../resources/strings'
import { PlusGlyph } from '../panelGlyphs'
import styles from './EffectList.module.css'
import { LoadVstWarningModal } from './LoadVstWarningModal'
import { Tile, TileSpinner } from './Tile'

const texts = strings.customEffect
const chooseFile = () => sendLocalCommand('loadVstFromFile')

/** Adds a plug-in from a file, after a word of warning. */
export function AddPluginTile({ isLoadingDrop }: { isLoadingDrop: boolean }) {
  const [isAdding, setIsAdding] = useState(false)
  const [isWarning, setIsWarning] = useState(false)

  useEffect(() => {
    const handlers = registerHandlers({
      startRegisterVst: () => setIsAdding(true),
      endRegisterVst: () => setIsAdding(false),
    })
    // The command bus outlives the tile, so the handlers have to be taken off with it.
    return () => unregisterHandlers(handlers)
  }, [])

  // Reached only by accepting, so a cancelled warning leaves the setting alone and comes up again
  // at the next click.
  const accept = (doNotWarnAgain: boolean) => {
    Settings.isVstWarningSuppressed = doNotWarnAgain
    setIsWarning(false)
    chooseFile()
  }
  return (
    <>
      <Tile
        label={texts.addNew}
        title={texts.addNewTooltip}
        className={styles.add}
        disabled={isAdding}
        onClick={() => (Settings.isVstWarningSuppressed ? chooseFile() : setIsWarning(true))}
      >
        <span className={styles.icon}>{isAdding || isLoadingDrop ? <TileSpinner /> : <PlusGlyph />}</span>
      </Tile>
      {/* Inside the panel it would lie under the header. */}
      {isWarning &&
        createPortal(
          <LoadVstWarningModal onOkay={accept} onCancel={() => setIsWarning(false)} />,
          document.body,
        )}
    </>
  )
}
