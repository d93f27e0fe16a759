import { memo, useEffect, useRef } from 'react'
import { toggleEffectBin, useProjectStore } from '../../../editor/useProjectStore'
import { accessibilityStrings } from '../../../resources/accessibility'
import { PlusGlyph } from '../panelGlyphs'
import styles from './EffectsTray.module.css'
import { EffectTrayButton } from './EffectTrayButton'
import { getEffectKeys } from './reordering'
import { useTrayDrag } from './useTrayDrag'

const { addEffect } = accessibilityStrings.effectTrayButton

/** The chain from top to bottom, in the order in which the sound passes through it. */
export const EffectsTray = memo(function EffectsTray() {
  const appliedEffects = useProjectStore(state => state.appliedEffects)
  const selectedIndex = useProjectStore(state => state.selectedEffectIndex)
  const tray = useRef<HTMLDivElement>(null)
  const drag = useTrayDrag(tray)
  const keys = getEffectKeys(appliedEffects)

  useEffect(() => {
    tray.current?.children[selectedIndex]?.scrollIntoView({ block: 'nearest' })
  }, [selectedIndex])

  const lastCount = useRef(-1)
  useEffect(() => {
    const { length } = appliedEffects
    // The chain grows at the button below it.
    if (length > lastCount.current) tray.current?.lastElementChild?.scrollIntoView({ block: 'nearest' })
    lastCount.current = length
  }, [appliedEffects])

  return (
    <div ref={tray} className={styles.tray} data-dragging={drag.liftedIndex !== undefined}>
      {appliedEffects.map((effectId, index) => (
        <EffectTrayButton
          key={keys[index]}
          effectId={effectId}
          index={index}
          isSelected={index === selectedIndex}
          isLifted={index === drag.liftedIndex}
          shift={drag.getShift(index)}
          onPointerDown={event => drag.press(event, index)}
          onClick={event => drag.endsDrag(event) || toggleEffectBin(index)}
        />
      ))}
      <button
        type="button"
        className={`${styles.button} ${styles.add}`}
        title={addEffect}
        aria-label={addEffect}
        aria-pressed={selectedIndex === appliedEffects.length}
        onClick={() => toggleEffectBin(appliedEffects.length)}
      >
        <PlusGlyph />
      </button>
    </div>
  )
})
