import { type ComponentType, memo, type ReactNode } from 'react'
import type { ArgumentsOf } from '../../foundation/commands/commandArguments'
import { localCommandSender } from '../../foundation/commands/commandBus'
import { getToolTip, type MainCommandName } from '../../foundation/commands/commandTable'
import { useCommandEnabledStates } from '../../stores/useCommandEnabledStates'
import type { ButtonElementProps } from '../../stylekit/ButtonElement'
import { SimpleButton } from '../../stylekit/SimpleButton'

interface CommandButtonProps<Name extends MainCommandName> {
  command: Name
  commandArguments?: ArgumentsOf<Name>
  /** The tooltip shows the hotkey of this command instead, where one key serves two commands. */
  toggleCommand?: MainCommandName
  buttonType?: string
  CustomButtonElement?: ComponentType<ButtonElementProps>
  className?: string
  'aria-pressed'?: boolean
  children?: ReactNode
}

function Button<Name extends MainCommandName>({
  command,
  commandArguments = [] as ArgumentsOf<Name>,
  toggleCommand,
  ...others
}: CommandButtonProps<Name>) {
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
}

/** A button that sends a command while the command may run. */
export const CommandButton = memo(Button) as typeof Button
