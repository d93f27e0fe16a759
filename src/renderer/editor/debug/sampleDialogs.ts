import type { CommandHandlers } from '../../foundation/commands/commandBus'
import { secondInMilliseconds } from '../../foundation/constants'
import {
  showDropdownDialog,
  showInfoDialog,
  showInputDialog,
  showProgressDialog,
} from '../../foundation/dialogs/inWindowDialogs'
import { showErrorDialog } from '../../foundation/dialogs/nativeDialogs'
import { strings } from '../../resources/strings'
import { updateProgress } from '../../stores/progressRequests'
import { resetProgressState } from '../../stores/useUiOptionsStore'

const buttonOptions = [
  { text: 'Button one', id: 'button-one', textColor: 'white' },
  { text: 'Button two', id: 'button-two', textColor: 'yellow' },
] as const

const logAnswerOf = (kind: string) => (answer: string) => console.debug(`Debug ${kind} response: `, answer)

export const sampleDialogs: CommandHandlers = {
  debugErrorDialogRenderer: () =>
    showErrorDialog(strings.debug.errorDialogMessage, strings.debug.errorDialogTitle),
  debugShowSampleInfoModal: () =>
    showInfoDialog('Sample Debug Info Dialog', {
      subtitle: 'This is a sample info dialog',
      buttonOptions,
    }).map(logAnswerOf('info')),
  debugShowSampleInputModal: () =>
    showInputDialog('Sample Debug Input Dialog', {
      subtitle: 'This is a sample input dialog',
      initialValue: 'Debug Initial Value',
    }).map(logAnswerOf('input')),
  debugShowSampleDropdownModal: () =>
    showDropdownDialog('Sample Debug Dropdown', {
      subtitle: 'This is a sample dropdown dialog',
      dropdownOptions: [1, 2, 3].map(number => ({ label: `Option ${number}`, id: `option${number}` })),
      initialValue: 'option2',
    }).map(logAnswerOf('dropdown')),

  async debugShowSampleProgressModal() {
    let value = 0
    const steps = setInterval(() => {
      const estimatedFinish = Date.now() + secondInMilliseconds
      updateProgress({
        progressType: 'inputDialog',
        message: 'Please wait...',
        estimatedFinish,
        value: value++,
      })
    }, 100)
    const options = { subtitle: 'This is a sample progress dialog', buttonOptions }
    // It closes by itself at 100.
    await showProgressDialog('Sample Debug Progress Dialog', options).map(logAnswerOf('progress'))
    clearInterval(steps)
    resetProgressState('inputDialog')
  },
}
