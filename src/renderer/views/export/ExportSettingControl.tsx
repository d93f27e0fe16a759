import { useId } from 'react'
import { DropdownList } from '../../chrome/controls/dropdown/Dropdown'
import styles from './ExportSettingControl.module.css'

interface ExportSettingControlProps {
  label: string
  suffix?: string
  /** Without it the row only shows its suffix. */
  dropdown?: {
    options: readonly { id: string; label: string }[]
    selectedId?: string
    onChange: (id: string) => void
  }
}

/** One row of the export dialog. */
export function ExportSettingControl({ label, suffix, dropdown }: ExportSettingControlProps) {
  const labelId = useId()
  return (
    <div className={styles.row}>
      <span id={labelId} className={styles.label}>
        {label}:
      </span>
      {dropdown && (
        <DropdownList
          aria-labelledby={labelId}
          options={dropdown.options.map(option => ({
            ...option,
            isSelected: option.id === dropdown.selectedId,
          }))}
          width={128}
          openWidth={128}
          windowMaxHeightPadding={16}
          onChange={dropdown.onChange}
        />
      )}
      <span className={dropdown ? styles.suffix : styles.value}>{suffix}</span>
    </div>
  )
}
