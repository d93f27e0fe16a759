import { memo, useEffect, useRef, useState } from 'react'
import { DropdownList } from '../../chrome/controls/dropdown/Dropdown'
import { MenuTriangleGlyph } from '../../chrome/pictures/transportPictures'
import { useProject, useProjectStore } from '../../editor/useProjectStore'
import { propertiesPanelStrings } from '../../resources/effectTexts'
import { chooseChainOption, forgetModifiedChain, getChainOptions, takeOverChain } from './effectChainMenu'
import styles from './PropertiesPanel.module.css'

/** The menu of the saved effect chains. */
export const FxButton = memo(function FxButton() {
  const { vstEditor } = useProject()
  const [isOpen, setIsOpen] = useState(false)
  // Undo can change the effects under the open list.
  useProjectStore(state => isOpen && state)

  const lastEditor = useRef(vstEditor)
  useEffect(() => {
    takeOverChain(lastEditor.current, vstEditor)
    lastEditor.current = vstEditor
    return useProjectStore.subscribe(state => state.vstEditor === vstEditor && forgetModifiedChain(vstEditor))
  }, [vstEditor])

  return (
    <DropdownList
      aria-label={propertiesPanelStrings.effectTrayHeader}
      options={getChainOptions(vstEditor)}
      openWidth={250}
      topGap={28}
      onIsOpenChange={setIsOpen}
      onChange={id => chooseChainOption(vstEditor, id)}
      buttonElement={
        <button type="button" className={styles.fxButton} aria-haspopup="listbox" aria-expanded={isOpen}>
          {propertiesPanelStrings.effectTrayHeader}
          <MenuTriangleGlyph />
        </button>
      }
    />
  )
})
