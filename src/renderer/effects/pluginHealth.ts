import { isFenraVST, ObservedStatus, ReportedStatus, vstPrefix } from '../../engine/effects'
import type { PluginState } from '../../engine/Fenra'

/** A plug-in that the user added, not one of the effects that come with the application. */
export const isVSTEffect = (effectId: string) => effectId.startsWith(vstPrefix) && !isFenraVST(effectId)

export const isVSTActiveAndHealthy = ({ observedStatus, reportedStatus }: PluginState) =>
  observedStatus === ObservedStatus.OnlineActive && reportedStatus === ReportedStatus.Active

/** Its file can't be found, or not be loaded. */
export const isVSTMissing = ({ observedStatus }: PluginState) =>
  observedStatus === ObservedStatus.OfflineMissing

const startingStatuses: readonly number[] = [ReportedStatus.Uninitialized, ReportedStatus.Initializing]
const runningStatuses: readonly number[] = [ObservedStatus.Unknown, ObservedStatus.OnlineActive]

/** Still starting. Any other plug-in that isn't healthy has a problem. */
export const isVSTLoading = ({ observedStatus, reportedStatus }: PluginState) =>
  runningStatuses.includes(observedStatus) && startingStatuses.includes(reportedStatus)
