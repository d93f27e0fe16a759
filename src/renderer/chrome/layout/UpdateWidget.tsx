import { memo } from 'react'
import { showProgressDialog } from '../../foundation/dialogs/inWindowDialogs'
import { strings } from '../../resources/strings'
import { type UpdateType, useUiOptionsStore } from '../../stores/useUiOptionsStore'
import { ButtonElement } from '../../stylekit/ButtonElement'
import { RainbowSpinner } from '../progress/RainbowSpinner'
import styles from './UpdateWidget.module.css'

const messages: Record<UpdateType, string> = {
  appUpdate: strings.updatingVerbolo,
  alignerUpdate: strings.downloadingAligner,
}

/** Tells that a download runs. As a button it leads to the download's progress. */
export const UpdateWidget = memo(function UpdateWidget() {
  const { show, updateType, isButton } = useUiOptionsStore(state => state.updateWidgetState)
  return show ? <UpdateNotification message={messages[updateType]} isButton={isButton} /> : null
})

function UpdateNotification({ message, isButton }: { message: string; isButton: boolean }) {
  const content = (
    <>
      <span className={styles.text}>{message}</span>
      <span className={styles.spinner}>
        <RainbowSpinner size={24} />
      </span>
    </>
  )
  return isButton ? (
    <ButtonElement
      buttonType="dark"
      className={`${styles.notice} ${styles.button}`}
      onClick={showAlignerProgress}
    >
      {content}
    </ButtonElement>
  ) : (
    <div className={styles.notice}>{content}</div>
  )
}

function showAlignerProgress() {
  const { title, message } = strings.alignment.alignmentDownloadPrompt
  void showProgressDialog(title, {
    subtitle: message,
    buttonOptions: [{ text: strings.ok, id: 'ok', textColor: 'yellow' }],
  })
}
