import { type ComponentType, memo, type ReactNode } from 'react'
import { localCommandSender } from '../../foundation/commands/commandBus'
import { getToolTip, type MainCommandName } from '../../foundation/commands/commandTable'
import { useCommandEnabledStates } from '../../stores/useCommandEnabledStates'
import type { ButtonElementProps } from '../../stylekit/ButtonElement'
import { SimpleButton } from '../../stylekit/SimpleButton'

interface CommandButtonProps {
  command: MainCommandName
  commandArguments?: unknown[]
  /** The tooltip shows the hotkey of this command instead, where one key serves two commands. */
  toggleCommand?: MainCommandName
  buttonType?: string
  CustomButtonElement?: ComponentType<ButtonElementProps>
  className?: string
  'aria-pressed'?: boolean
  children?: ReactNode
}

/** A button that sends a command while the command may run. */
export const CommandButton = memo(function CommandButton({
  command,
  commandArguments = [],
  toggleCommand,
  ...others
}: CommandButtonProps) {
  const isEnabled = useCommandEnabledStates(state => state.commandEnabledStates[command] === 'enabled')
  return (
    <SimpleButton
      {...others}
      centerContent={true}
      tooltip={getToolTip(command, toggleCommand)}
      isDisabled={!isEnabled}
      onClick={localCommandSender(command, ...commandArguments)}
    />
  )
})
