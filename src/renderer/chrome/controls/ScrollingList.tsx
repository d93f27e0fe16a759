/*
 * Draws labelled rows in a list of fixed height and reports which row's delete button was pressed.
 * It keeps no state: a row goes only when the owner passes options without it.
 */
import { strings } from '../../resources/strings'
import { SimpleButton } from '../../stylekit/SimpleButton'
import { LineDrawing } from '../pictures/LineDrawing'
import styles from './ScrollingList.module.css'

interface ScrollingListProps {
  /**
   * Each label is also its row's React key, so it has to be unique in the list.
   */
  options: readonly { label: string }[]
  /** Counts from the last row: lists are shown with their newest entry first. */
  onDelete: (index: number) => void
  height?: number
}

/** Short texts, each with a button that deletes it. */
export function ScrollingList({ options, onDelete, height = 158 }: ScrollingListProps) {
  // With three rows, the top button reports 3 - 1 - 0 = 2 and the bottom one 3 - 1 - 2 = 0.
  return (
    <ul className={styles.list} style={{ height }}>
      {options.map(({ label }, index) => (
        <li key={label} className={styles.row}>
          <span className={styles.label}>{label}</span>
          <SimpleButton
            aria-label={`${strings.edit.deleteSelectionContext} ${label}`}
            onClick={() => onDelete(options.length - 1 - index)}
          >
            <LineDrawing
              width={14}
              height={14}
              strokeWidth={1.2}
              path="M2 3.5h10M5 3.5V2h4v1.5M3.2 3.5l.6 9h6.4l.6-9M5.7 6v4M8.3 6v4"
            />
          </SimpleButton>
        </li>
      ))}
    </ul>
  )
}
