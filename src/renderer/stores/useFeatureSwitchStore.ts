import { create } from 'zustand'
import { registerHandler, sendLocalCommand } from '../foundation/commands/commandBus'
import { channelFeatures, type FeatureSwitch } from '../foundation/settings/featureSwitches'

/** The feature switches for views, which redraw when one changes. To change one, write it in `channelFeatures`. */
export const useFeatureSwitchStore = create<Record<FeatureSwitch, boolean>>(() => ({ ...channelFeatures }))

useFeatureSwitchStore.subscribe(() => sendLocalCommand('refreshCommandStates'))

function onFeatureSwitched(_event: unknown, name: FeatureSwitch, isOn: boolean) {
  if (useFeatureSwitchStore.getState()[name] !== isOn) useFeatureSwitchStore.setState({ [name]: isOn })
}

registerHandler('featureSwitched', onFeatureSwitched)
