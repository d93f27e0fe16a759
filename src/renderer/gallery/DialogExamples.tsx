import type { ResultAsync } from 'neverthrow'
import { useEffect, useState } from 'react'
import { BasicModalWithBoundary } from '../chrome/dialogs/BasicModalWithBoundary'
import { registerHandlers, unregisterHandlers } from '../foundation/commands/commandBus'
import {
  showDropdownDialog,
  showImportDialog,
  showInfoDialog,
  showInputDialog,
  showProgressDialog,
} from '../foundation/dialogs/inWindowDialogs'
import { failProgress, hideProgress, updateProgress } from '../stores/progressRequests'
import { resetProgressState, useUiOptionsStore } from '../stores/useUiOptionsStore'
import { ControlButton } from '../stylekit/ControlButton'
import { SimpleButton } from '../stylekit/SimpleButton'
import styles from './Gallery.module.css'

const deleteButtons = [
  { text: 'Cancel', id: 'cancel', textColor: 'white' },
  { text: 'Delete', id: 'delete', textColor: 'yellow' },
] as const

const dialogs: Record<string, () => ResultAsync<string, string>> = {
  Info: () =>
    showInfoDialog('Microphone Changed', { subtitle: 'The recording goes on with the new microphone.' }),
  Question: () =>
    showInfoDialog('Delete this voice?', {
      subtitle:
        'Speech that was generated with it stays in your projects.\nThe voice itself can’t be restored.',
      buttonOptions: deleteButtons,
    }),
  Input: () => showInputDialog('Custom Word', { initialValue: 'Verbolo' }),
  'Empty input': () => showInputDialog('Scene Title', { subtitle: 'Shown above the scene.' }),
  Choice: () =>
    showDropdownDialog('Set Default Language', {
      subtitle: 'This can be changed at any time in the Settings menu.',
      allowCancel: false,
      dropdownOptions: [
        {
          label: 'English',
          id: 'en',
          subOptions: [
            { label: 'English (US)', id: 'en-US' },
            { label: 'English (UK)', id: 'en-GB' },
          ],
        },
        { label: 'French', id: 'fr-FR' },
        { label: 'German', id: 'de-DE' },
      ],
    }),
  Progress: () => {
    updateProgress({ progressType: 'inputDialog', value: 40, estimatedFinish: Date.now() + 150_000 })
    return showProgressDialog('Downloading Aligner', {
      buttonOptions: [{ text: 'Continue in Background', id: 'background', textColor: 'white' }],
    })
  },
  'Finished progress': () => {
    updateProgress({ progressType: 'inputDialog', value: 100 })
    return showProgressDialog('Never Seen')
  },
  'Without controls': () => {
    resetProgressState('inputDialog')
    return showProgressDialog('Please Wait', { allowCancel: false })
  },
  Import: showImportDialog,
}

/** Buttons that open every kind of dialog, and their answers. */
export function DialogExamples() {
  const [answers, setAnswers] = useState<string[]>([])
  const [isFrameOpen, setIsFrameOpen] = useState(false)
  const blockingModals = useUiOptionsStore(state => state.blockingModalsVisible)
  const addAnswer = (answer: string) => setAnswers(earlier => [...earlier, answer])

  useEffect(() => {
    const handlers = registerHandlers({ cancel: () => void hideProgress('modal') })
    return () => unregisterHandlers(handlers)
  }, [])

  const open = (name: string) =>
    dialogs[name]!().match(
      value =>
        addAnswer(`${name}: ok "${value}", ${useUiOptionsStore.getState().blockingModalsVisible} blocking`),
      error => addAnswer(`${name}: error "${error}"`),
    )

  const button = (text: string, onClick: () => void) => (
    <SimpleButton key={text} buttonType="dark" onClick={onClick}>
      {text}
    </SimpleButton>
  )
  return (
    <section className={`${styles.panel} ${styles.applicationPanel}`} id="dialogs" aria-label="Dialogs">
      <h2>Dialogs</h2>
      <div className={styles.row}>
        {Object.keys(dialogs).map(name => button(name, () => void open(name)))}
        {button('Finish progress', () => updateProgress({ progressType: 'inputDialog', value: 100 }))}
        {button('Fail progress', () => {
          failProgress('inputDialog', 'The download failed.')
          resetProgressState('inputDialog')
        })}
      </div>
      <h3>Frames</h3>
      <div className={styles.row}>
        {button('Progress modal', () =>
          updateProgress({
            isVisible: true,
            canCancel: true,
            message: 'Importing...',
            value: 35,
            estimatedFinish: null,
          }),
        )}
        {button('Closable frame', () => setIsFrameOpen(true))}
      </div>
      <h3>Answers ({blockingModals} blocking)</h3>
      <ol className={styles.answers}>
        {answers.map((answer, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: answers are only added.
          <li key={index}>{answer}</li>
        ))}
      </ol>
      {isFrameOpen && (
        <BasicModalWithBoundary
          title="Closable frame"
          onClose={() => setIsFrameOpen(false)}
          onEscapeKey={() => setIsFrameOpen(false)}
          onEnterKey={() => addAnswer('Frame: Enter')}
        >
          <div style={{ padding: 24 }}>
            <ControlButton label="A button inside" onClick={() => addAnswer('Frame: clicked')} />
          </div>
        </BasicModalWithBoundary>
      )}
    </section>
  )
}
