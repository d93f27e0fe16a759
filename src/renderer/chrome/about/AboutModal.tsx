/*
 * Shows the facts of the build above and the user's choices below. The parts read settings and
 * feature switches from the stores, and clicks write to `Settings` or send commands, so apart from
 * whether the second modal is open, no state is kept here. The choice of a release ring and the
 * link to the feature switches appear only when their switches are on.
 */
import { useId, useState } from 'react'
import { app_info_default } from '../../foundation/appInfo'
import { openRedirect } from '../../foundation/cloud/redirects'
import { verbolo_analytics_default } from '../../foundation/cloud/verboloAnalytics'
import { commandSender, sendCommand } from '../../foundation/commands/commandBus'
import { zIndex } from '../../foundation/screen/interfaceConstants'
import { Settings } from '../../foundation/settings/Settings'
import { getPageShim } from '../../foundation/system/nodeShim'
import { accessibilityStrings } from '../../resources/accessibility'
import { palette } from '../../resources/palette'
import { strings } from '../../resources/strings'
import { useFeatureSwitchStore } from '../../stores/useFeatureSwitchStore'
import { useSettingsStore } from '../../stores/useSettingsStore'
import { DropdownList } from '../controls/dropdown/Dropdown'
import { LinkButton } from '../controls/LinkButton'
import { StyledCheckbox } from '../controls/StyledCheckbox'
import { BasicModalWithBoundary } from '../dialogs/BasicModalWithBoundary'
import { ModalCloseButton } from '../dialogs/ModalCloseButton'
import styles from './AboutModal.module.css'
import { FeatureSwitchModal } from './FeatureSwitchModal'

const texts = strings.aboutModal
const labels = accessibilityStrings.modalLinks
const { name } = app_info_default
const title = strings.macAppMenu.about(name)
/**
 * Written in this form so that a bundler can find the icon and put its final address here.
 */
const icon = new URL('../../resources/icon.svg', import.meta.url).href

/** Which version this is, what it shares and where it takes its updates from. */
export function AboutModal({ onClose }: { onClose: () => void }) {
  // The second modal is rendered beside the first, not inside it, and closing it leaves this one
  // open.
  const [showsSwitches, setShowsSwitches] = useState(false)
  // The switch alone isn't enough: the ring choice also needs a build that supports the delayed
  // ring.
  const offersRings = useFeatureSwitchStore(switches => switches.releaseRingSelection)
  // This governs the link only. If the switch is turned off in the open modal, the link goes but
  // the modal stays until it is closed.
  const offersSwitches = useFeatureSwitchStore(switches => switches.enableFeatureSwitchModal)
  return (
    <>
      <BasicModalWithBoundary
        title={title}
        themeName="dusk"
        headerVisible={false}
        width="38.25rem"
        zIndex={zIndex.aboutModel}
        onEnterKey={onClose}
        onEscapeKey={onClose}
      >
        <div className={styles.top}>
          <ModalCloseButton onClick={onClose} fill="white" />
          <img src={icon} width={128} height={128} alt="" />
          <BuildFacts />
        </div>
        <div className={styles.bottom}>
          <SharingChoice />
          {offersRings && app_info_default.supportsDelayedRing() && <RingChoice />}
          <LinkButton
            aria-label={labels.openLogFiles(name)}
            onClick={() => sendCommand('showItemInFolder', getPageShim()!.logFile)}
          >
            {texts.openLogs(name)}
          </LinkButton>
          {offersSwitches && (
            <LinkButton aria-label={labels.openFeatureSwitches} onClick={() => setShowsSwitches(true)}>
              {texts.setFeatureSwitches}
            </LinkButton>
          )}
          <p className={styles.notice}>{texts.ffmpegNotice}</p>
        </div>
      </BasicModalWithBoundary>
      {showsSwitches && <FeatureSwitchModal onClose={() => setShowsSwitches(false)} />}
    </>
  )
}

/**
 * The build line is left out when the version has no build id, and the environment is named only
 * when it isn't `live`. Version and build have a style of their own, apart from the heading.
 */
function BuildFacts() {
  const environment = useSettingsStore(settings => settings.environment)
  const { baseVersion, buildId } = app_info_default.parseVersionAndBuild(app_info_default.version)
  return (
    <div className={styles.facts}>
      <h1>{title}</h1>
      <span className={styles.copyable}>{texts.version(baseVersion)}</span>
      {buildId && <span className={styles.copyable}>{texts.build(buildId)}</span>}
      {environment !== 'live' && (
        <span className={styles.environment}>{texts.pointingAtEnv(environment)}</span>
      )}
      <LinkButton aria-label={labels.viewAcknowledgements} onClick={commandSender('openAcknowledgements')}>
        {texts.acknowledgements}
      </LinkButton>
    </div>
  )
}

/**
 * Ties the label to the checkbox, so that a click on the text toggles it too. Being a constant, it
 * allows one such checkbox on the page.
 */
const sharingId = 'cbx-share-analytics'

/**
 * The checkbox shows the store's value and holds none itself, so a change of the setting made
 * elsewhere shows here as well.
 */
function SharingChoice() {
  const isSharing = useSettingsStore(settings => settings.shareAnalytics)
  return (
    <div className={styles.row}>
      <StyledCheckbox
        sharedId={sharingId}
        isChecked={isSharing}
        onChange={toggleSharing}
        backgroundColor="white"
        borderColor={palette.mediumGrayText}
      />
      <label htmlFor={sharingId}>{texts.reportAnalyticsCheckbox}</label>
      <LinkButton
        className={styles.small}
        aria-label={labels.learnMoreAnalytics}
        onClick={() => openRedirect('LearnMoreShareData')}
      >
        {texts.learnMore}
      </LinkButton>
    </div>
  )
}

function toggleSharing() {
  // Read at the moment of the click and not taken from the last render, so the new value is the
  // opposite of the current setting.
  const shareAnalytics = !Settings.shareAnalytics
  // First: once sharing is off, nothing tells that it was turned off.
  verbolo_analytics_default.toggleAnalytics({ shareAnalytics })
  Settings.shareAnalytics = shareAnalytics
}

/**
 * The keys are the values that the setting stores, and their order is the order in the list.
 */
const rings = { standard: texts.standardRing, delayed: texts.delayedRing }

function RingChoice() {
  const releaseRing = useSettingsStore(settings => settings.releaseRing)
  // The dropdown takes its accessible name from the visible label through this id, which is unique
  // for each instance.
  const labelId = useId()
  return (
    <div className={styles.row}>
      <span id={labelId}>{texts.releaseRingLabel}</span>
      <DropdownList
        aria-labelledby={labelId}
        width={350}
        openWidth={350}
        alignment="top-left"
        options={Object.entries(rings).map(([id, label]) => ({ id, label, isSelected: id === releaseRing }))}
        onChange={id => {
          // The list hands back the id as a plain string. The cast holds because the options are
          // made from the keys of `rings`.
          Settings.releaseRing = id as keyof typeof rings
        }}
      />
    </div>
  )
}
