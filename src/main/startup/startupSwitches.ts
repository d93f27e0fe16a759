import { updateEnvironment } from '../../renderer/foundation/settings/cloudEnvironments'
import { Settings } from '../../renderer/foundation/settings/Settings'
import { settingExamples } from '../storage/settingExamples'
import { pauseSettingsPersistence, resumeSettingsPersistence } from '../storage/settingsPersistence'

/** What each switch does. They run in this order, whatever the order on the command line. */
const commandLineFlagHandlers: [flag: string, run: (args: readonly string[]) => void][] = [
  [
    '--simulate-update',
    () => {
      Settings.simulateUpdate = true
    },
  ],
  ['--nvxdev', () => forThisRun(() => updateEnvironment('dev'))],
  ['--nvxstage', () => forThisRun(() => updateEnvironment('stage'))],
  ['--nvxlive', () => forThisRun(() => updateEnvironment('live'))],
  ['--settings', args => forThisRun(() => applySettings(args[args.indexOf('--settings') + 1]))],
]

export function processCommandLineFlags(args: readonly string[]) {
  console.debug('Processing command line flags:', args)
  for (const [flag, run] of commandLineFlagHandlers) {
    if (!args.includes(flag)) continue
    console.debug('Processing command line flag:', flag)
    run(args)
  }
}

function forThisRun(change: () => void) {
  pauseSettingsPersistence()
  try {
    change()
  } finally {
    resumeSettingsPersistence()
  }
}

/** Reads "key=value,key=value". */
function applySettings(list: string | undefined) {
  if (list === undefined) throw new Error('--settings requires a list of settings')
  const settings = Settings as Record<string, unknown>
  for (const pair of list.split(',')) {
    const [key = '', value] = pair.split('=')
    if (!key || !(key in Settings)) throw new Error(`Cannot set non-existent setting ${key || '<EMPTY>'}`)
    if (value === undefined) throw new Error(`Setting ${key} has no value`)
    const example = settings[key] ?? settingExamples[key as keyof typeof Settings]
    settings[key] = convertTo(typeof example, value, key)
  }
}

function convertTo(type: string, value: string, key: string): string | number | boolean {
  if (type === 'string') return value
  if (type === 'number') return Number(value)
  if (type === 'boolean') return value.toLowerCase() === 'true'
  throw new Error(`Could not determine type for setting ${key}`)
}
