/*
 * Offers the output resolutions in a dropdown beside a label, and reports the value chosen. It
 * keeps no choice of its own: the parent passes the current resolution in and gets the new one
 * back. The panel also uses the exported check to decide when a choice must return to the default.
 */
import { memo, useId, useRef } from 'react'
import { type AvatarActor, avatarResolutions } from '../../../../protocols/avatars'
import { isDidActor } from '../../../ai/avatars/supportedAvatarProviders'
import { DropdownList } from '../../../chrome/controls/dropdown/Dropdown'
import { strings } from '../../../resources/strings'
import styles from './GenerateAvatarPanel.module.css'

const resolutionOptions = avatarResolutions.map(value => ({
  value,
  label: strings.generateAvatar.resolution[value],
}))

/** Pixels, more than the list has. */
const roomForList = 200

/** The older actors come in the default resolution only. */
export const isSettingsDropdownDisabled = (actor: AvatarActor) =>
  isDidActor(actor) && actor.attributes.version === 'v3'

interface GenerateAvatarSettingsDropdownProps {
  isDisabled: boolean
  outputResolution: string
  handleSettingsChange: (outputResolution: string) => void
}

export const GenerateAvatarSettingsDropdown = memo(function GenerateAvatarSettingsDropdown({
  isDisabled,
  outputResolution,
  handleSettingsChange,
}: GenerateAvatarSettingsDropdownProps) {
  // Ties the visible label to the dropdown for screen readers, with an id unique to this instance.
  const labelId = useId()
  const settings = useRef<HTMLDivElement>(null)
  // Gives undefined for an id that is no resolution. So 'resolutionHeader' never reaches
  // handleSettingsChange, and an unknown current value is shown as it is.
  const find = (id: string) => resolutionOptions.find(({ value }) => value === id)
  const options = [
    { id: 'resolutionHeader', label: strings.generateAvatar.resolution.header, headerStyle: 'plain' },
    ...resolutionOptions.map(({ value, label }) => ({
      id: value,
      label,
      isSelected: value === outputResolution,
    })),
  ]
  // Runs whenever the dropdown opens or closes; if no listbox is rendered at that moment, it does
  // nothing.
  const revealList = () =>
    settings.current?.querySelector('[role=listbox]')?.scrollIntoView({ block: 'nearest' })
  return (
    <div ref={settings} className={styles.settings}>
      <span id={labelId} data-disabled={isDisabled}>
        {strings.generateAvatar.aspectRatios.label}
      </span>
      <DropdownList
        options={options}
        selectedTitle={find(outputResolution)?.label ?? outputResolution}
        onChange={id => find(id) && handleSettingsChange(id)}
        width={170}
        openWidth={210}
        alignment="top-left"
        // It may reach below the window: the document scrolls to it.
        windowMaxHeightPadding={-roomForList}
        onIsOpenChange={revealList}
        isDisabled={isDisabled}
        aria-labelledby={labelId}
      />
    </div>
  )
})
