/*
 * Shows a tile for each recent plug-in. A click hands its path and id to onAdd, and a right click
 * asks for the context menu at the pointer. Removal arrives as a command: the id first joins
 * leavingIds, which gives the tile its leaving class, and the plug-in goes from the editor's list
 * once the fade is over.
 */
import { useEffect, useState } from 'react'
import { useProject } from '../../../editor/useProjectStore'
import { registerHandler, sendCommand, unregisterHandler } from '../../../foundation/commands/commandBus'
import { getPluginName } from '../effectLook'
import styles from './EffectList.module.css'
import { Tile, TileSpinner } from './Tile'

/** As long as a tile takes to fade out. */
const REMOVE_EFFECT_ANIMATION_DURATION_MS = 200

interface RecentPluginTilesProps {
  loadingPath?: string
  onAdd(vstPath: string, vstId: string): void
}

/** The plug-ins that the user added before, the newest first. */
export function RecentPluginTiles({ loadingPath, onAdd }: RecentPluginTilesProps) {
  const { vstEditor } = useProject()
  const [leavingIds, setLeavingIds] = useState<string[]>([])

  useEffect(() => {
    const handler = registerHandler('removeRecentCustomEffect', (_event, vstId) => {
      // A list, since a second plug-in can be removed within the 200 ms that the first takes to
      // fade.
      setLeavingIds(ids => [...ids, vstId])
      // Never called off: the plug-in goes even if the library closes meanwhile.
      setTimeout(() => {
        vstEditor.removeRecentEffect(vstId)
        // Without this, the plug-in's tile would still carry the leaving class if it were added
        // again later.
        setLeavingIds(ids => ids.filter(id => id !== vstId))
      }, REMOVE_EFFECT_ANIMATION_DURATION_MS)
    })
    return () => unregisterHandler('removeRecentCustomEffect', handler)
  }, [vstEditor])

  return vstEditor.getRecentEffects().map(({ id, name, vstPath, vstId, iconData }) => (
    <Tile
      key={id}
      label={getPluginName(name)}
      className={`${styles.recent} ${leavingIds.includes(vstId) ? styles.leaving : ''}`}
      onClick={() => onAdd(vstPath, vstId)}
      onContextMenu={event => sendCommand('showCustomEffectContextMenu', event.clientX, event.clientY, vstId)}
    >
      <img className={styles.icon} src={iconData} alt="" draggable={false} />
      {vstPath === loadingPath && (
        <span className={styles.loading}>
          <TileSpinner />
        </span>
      )}
    </Tile>
  ))
}
