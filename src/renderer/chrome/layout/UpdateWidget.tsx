import { memo } from 'react'
import { closeDialog, showProgressDialog } from '../../foundation/dialogs/inWindowDialogs'
import { strings } from '../../resources/strings'
import { type UpdateType, useUiOptionsStore } from '../../stores/useUiOptionsStore'
import { ButtonElement } from '../../stylekit/ButtonElement'
import { RainbowSpinner } from '../progress/RainbowSpinner'
import styles from './UpdateWidget.module.css'

interface Download {
  title: string
  message: string
  widget: string
}

const downloads: Record<Exclude<UpdateType, 'appUpdate'>, Download> = {
  alignerUpdate: { ...strings.alignment.alignmentDownloadPrompt, widget: strings.downloadingAligner },
  ...strings.modelDownloads,
}

/** Tells that a download runs. As a button it leads to the download's progress. */
export const UpdateWidget = memo(function UpdateWidget() {
  const { show, updateType, isButton } = useUiOptionsStore(state => state.updateWidgetState)
  if (!show) return null
  return (
    <UpdateNotification
      message={getUpdateMessageByType(updateType)}
      isButton={isButton}
      onClick={() => void showDownload(updateType)}
    />
  )
})

/** Undefined also for a type that only the main process knows. */
const findDownload = (type: UpdateType): Download | undefined =>
  type === 'appUpdate' ? undefined : downloads[type]

export const getUpdateMessageByType = (type: UpdateType) =>
  type === 'appUpdate' ? strings.updatingVerbolo : (findDownload(type)?.widget ?? '')

interface UpdateNotificationProps {
  message: string
  isButton: boolean
  onClick: () => void
}

function UpdateNotification({ message, isButton, onClick }: UpdateNotificationProps) {
  const content = (
    <>
      <span className={styles.text}>{message}</span>
      <span className={styles.spinner}>
        <RainbowSpinner size={24} />
      </span>
    </>
  )
  return isButton ? (
    <ButtonElement buttonType="dark" className={`${styles.notice} ${styles.button}`} onClick={onClick}>
      {content}
    </ButtonElement>
  ) : (
    <div className={styles.notice}>{content}</div>
  )
}

/** The dialog closes with the download, also with one that fails. */
async function showDownload(type: UpdateType) {
  const download = findDownload(type)
  if (!download) return
  const dialog = showProgressDialog(download.title, {
    subtitle: download.message,
    buttonOptions: [{ text: strings.ok, id: 'ok', textColor: 'yellow' }],
  })
  const stopFollowing = useUiOptionsStore.subscribe(({ updateWidgetState: { show, updateType } }) => {
    if (show && updateType === type) return
    stopFollowing()
    closeDialog(dialog)
  })
  await dialog
  stopFollowing()
}
