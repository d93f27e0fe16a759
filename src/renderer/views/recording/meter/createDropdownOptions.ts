import type { DropdownOption } from '../../../chrome/controls/dropdown/Dropdown'
import { sendLocalCommand } from '../../../foundation/commands/commandBus'
import type { CommandState } from '../../../foundation/commands/commandTable'
import { volumeMeterBehaviorNames } from '../../../foundation/constants'
import { chooseMicrophone } from '../../../foundation/settings/chooseMicrophone'
import type { SettingsValues } from '../../../foundation/settings/defaultSettings'
import { Settings } from '../../../foundation/settings/Settings'
import { strings } from '../../../resources/strings'

type Commands = Partial<Record<'setInputDevice' | 'setOutputDevice', CommandState>>
type InputSettings = Pick<SettingsValues, 'inputDevices' | 'inputDeviceId'>

const systemOutputId = 'systemOutput'
const header = (id: string, label: string): DropdownOption => ({ id, label, headerStyle: 'plain' })

export function createInputOptions({ inputDevices, inputDeviceId }: InputSettings, commands: Commands) {
  const disabled = commands.setInputDevice !== 'enabled'
  return Object.entries(inputDevices).map(([id, label]) => ({
    id,
    label,
    disabled,
    isSelected: id === inputDeviceId,
  }))
}

function createOutputOptions({ outputDevices, outputDeviceIndex }: SettingsValues, commands: Commands) {
  const disabled = commands.setOutputDevice !== 'enabled'
  const chosenId = String(outputDeviceIndex ?? systemOutputId)
  const devices = [
    [systemOutputId, strings.settings.audioOutputSystemDefault],
    ...Object.entries(outputDevices),
  ]
  return [
    header('output', strings.settings.audioOutputMenu),
    ...devices.map(([id, label]) => ({ id, label, disabled, isSelected: id === chosenId })),
  ]
}

/** The menu beside the meter: devices, and what the meter shows. */
export function createDropdownOptions(
  settings: SettingsValues,
  commands: Commands,
  hasOutputs: boolean,
): DropdownOption[] {
  const texts = strings.volumeMeterOptions
  return [
    header('input', strings.settings.audioInputMenu),
    ...createInputOptions(settings, commands),
    ...(hasOutputs ? createOutputOptions(settings, commands) : []),
    header('meterSettings', texts.audioMeterSettings),
    ...volumeMeterBehaviorNames.map(id => ({
      id,
      label: texts[id],
      isSelected: id === settings.volumeMeterBehavior,
    })),
  ]
}

export function chooseOption(id: string): void {
  const behavior = volumeMeterBehaviorNames.find(name => name === id)
  if (behavior) Settings.volumeMeterBehavior = behavior
  else if (id in Settings.inputDevices) chooseMicrophone(id)
  else sendLocalCommand('setOutputDevice', id === systemOutputId ? null : Number(id))
}
