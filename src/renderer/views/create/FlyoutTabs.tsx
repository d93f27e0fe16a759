import { useEffect, useRef } from 'react'
import { strings } from '../../resources/strings'
import type { CreateFlyoutTabId } from '../../stores/useUiOptionsStore'
import styles from './CreateFlyout.module.css'
import { GenerateAudioGlyph, GenerateAvatarGlyph, GenerateScriptGlyph } from './parts/flyoutGlyphs'

const texts = strings.create
const tabs = [
  ['generate-script', GenerateScriptGlyph, texts.generateScriptHeader, texts.generateScriptSubheader],
  ['generate-audio', GenerateAudioGlyph, texts.generateAudioHeader, texts.generateAudioSubheader],
  ['generate-avatar', GenerateAvatarGlyph, texts.generateAvatarHeader, texts.generateAvatarSubheader],
] as const

interface FlyoutTabsProps {
  activeTab: CreateFlyoutTabId
  onChoose: (id: CreateFlyoutTabId) => void
}

export function FlyoutTabs({ activeTab, onChoose }: FlyoutTabsProps) {
  const activeButton = useRef<HTMLButtonElement>(null)
  useEffect(() => activeButton.current?.focus({ preventScroll: true }), [])
  return (
    <div className={styles.tabs} role="tablist">
      {tabs.map(([id, Glyph, title, subtitle]) => (
        <button
          key={id}
          ref={id === activeTab ? activeButton : undefined}
          id={id}
          type="button"
          role="tab"
          aria-selected={id === activeTab}
          className={styles.tab}
          onClick={() => onChoose(id)}
        >
          <Glyph size={28} />
          <span className={styles.tabTitle}>{title}</span>
          <span className={styles.tabSubtitle}>{subtitle}</span>
        </button>
      ))}
    </div>
  )
}
