/*
 * Shows the library as tiles: the built-in effects on offer, the tile for adding a file, and the
 * recent plug-ins. A built-in tile adds its effect directly, while a dropped file and a recent
 * plug-in both go through addPlugin. That keeps the path in loadingPath until the registration
 * ends; meanwhile the fieldset disables the tiles, and the path decides which of them shows a
 * spinner.
 */
import { type DragEvent, memo, useState } from 'react'
import { type EffectTable, effects, isFenraEffect } from '../../../../engine/effects'
import { HelpPopover } from '../../../chrome/help/HelpPopover'
import { useProject, useProjectStore } from '../../../editor/useProjectStore'
import { findDroppedFile } from '../../../foundation/dialogs/findDroppedFile'
import { channelFeatures } from '../../../foundation/settings/featureSwitches'
import { updateCustomVstLocation } from '../../../foundation/settings/rememberedLocations'
import { propertiesPanelStrings } from '../../../resources/effectTexts'
import { strings } from '../../../resources/strings'
import { getEffectLook } from '../effectLook'
import { BetaTag, NewTag } from '../Tag'
import { AddPluginTile } from './AddPluginTile'
import styles from './EffectList.module.css'
import { RecentPluginTiles } from './RecentPluginTiles'
import { Tile } from './Tile'

/** The effects that have a tile, in their order. */
function fenraEffectOrder(): string[] {
  // The tiles follow the order in which these keys are written, which Object.entries keeps as long
  // as no id looks like a whole number. An entry set to false gets no tile.
  const tiles: EffectTable<boolean> = {
    [effects.dfnNoiseRemoval]: true,
    [effects.voiceLeveler]: true,
    [effects.voiceEQ]: true,
    [effects.deEsser]: true,
    [effects.plosiveRemover]: true,
    [effects.reverbRemover]: true,
    [effects.deClipper]: true,
    [effects.fenraVoiceLeveler]: channelFeatures.useFenraEffects,
    [effects.fenraEQ]: channelFeatures.useFenraEffects,
    // Only kept for the projects that have it.
    [effects.noiseRemover]: false,
  }
  return Object.entries(tiles).flatMap(([effectId, isOffered]) => (isOffered ? [effectId] : []))
}

/** The library: all that can be added to the end of the chain. */
export const EffectList = memo(function EffectList() {
  const { vstEditor } = useProject()
  // The order is worked out once per mount. The first effect is split off because the help popover
  // wraps its tile alone.
  const [[first, ...others]] = useState(fenraEffectOrder)
  const [loadingPath, setLoadingPath] = useState<string>()
  const [isDragOver, setIsDragOver] = useState(false)
  // A recent plug-in shows the spinner on its own tile. For a path that isn't in the list, the
  // tile for adding shows it.
  const isRecent = vstEditor.getRecentEffects().some(({ vstPath }) => vstPath === loadingPath)

  const addPlugin = async (path: string, vstId?: string) => {
    setLoadingPath(path)
    await vstEditor.registerCustomEffect(path, vstId)
    setLoadingPath(undefined)
  }
  const onDragOver = (event: DragEvent) => {
    claim(event)
    // While a drag is under way the browser reveals only the types of its data, not the files
    // themselves, so this is all that can be tested here.
    const hasFiles = event.dataTransfer.types.includes('Files')
    event.dataTransfer.dropEffect = hasFiles ? 'copy' : 'none'
    setIsDragOver(hasFiles)
  }
  const onDrop = async (event: DragEvent) => {
    claim(event)
    setIsDragOver(false)
    // The file is taken from the event before the wait begins, because the browser empties
    // dataTransfer once the event has been handled.
    const path = await findDroppedFile(event.dataTransfer.files[0])
    if (!path) return
    await addPlugin(path)
    // Comes after the registration, so the location is remembered only once that has run through.
    updateCustomVstLocation(path)
  }

  return (
    <>
      <div className={styles.header}>{propertiesPanelStrings.effectBinDefaultTitle}</div>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: a drop is a short cut for the tile that adds a file. */}
      <div
        className={`${styles.list} ${isDragOver ? styles.dragOver : ''}`}
        onDragEnter={onDragOver}
        onDragOver={onDragOver}
        onDragLeave={event => {
          // A dragleave also fires when the pointer moves onto a tile inside the list. The related
          // target then lies within the list and the highlight stays; outside, or with null,
          // contains gives false.
          const isStillOver = event.currentTarget.contains(event.relatedTarget as Node | null)
          // The earlier state is kept in the condition so that leaving can't switch the highlight
          // on for a drag without files.
          setIsDragOver(isOver => isOver && isStillOver)
        }}
        onDrop={onDrop}
      >
        <fieldset className={styles.tiles} disabled={loadingPath !== undefined}>
          <HelpPopover location="individualFx">
            <BuiltInTile effectId={first} />
          </HelpPopover>
          {others.map(effectId => (
            <BuiltInTile key={effectId} effectId={effectId} />
          ))}
          <div className={styles.sectionHeader}>
            {strings.customEffect.sectionTitle}
            <BetaTag />
          </div>
          <AddPluginTile isLoadingDrop={loadingPath !== undefined && !isRecent} />
          <RecentPluginTiles loadingPath={loadingPath} onAdd={addPlugin} />
        </fieldset>
      </div>
    </>
  )
})

/** The window would take the file for sound to import. */
function claim(event: DragEvent): void {
  // Without this on dragover the browser wouldn't accept a drop on the list at all.
  event.preventDefault()
  event.stopPropagation()
}

function BuiltInTile({ effectId }: { effectId: string }) {
  const { vstEditor } = useProject()
  // The selector yields a boolean, so this subscription renders the tile again only when its own
  // effect joins or leaves the chain. An effect that is applied already can't be added a second
  // time from here.
  const isApplied = useProjectStore(state => state.appliedEffects.includes(effectId))
  const { title, largeImageGlyph: Picture } = getEffectLook(effectId)
  return (
    <Tile
      label={title}
      className={isApplied ? styles.applied : undefined}
      disabled={isApplied}
      onClick={() => vstEditor.addEffect(effectId)}
    >
      <Picture />
      {isFenraEffect(effectId) && <NewTag />}
    </Tile>
  )
}
