import { ObservedStatus, vstPrefix } from '../../../../engine/effects'
import type { PluginState } from '../../../../engine/Fenra'
import { isVSTActiveAndHealthy, isVSTEffect } from '../../../effects/pluginHealth'
import { sendEvent } from '../../../foundation/cloud/analytics'
import type { KelvistaModel } from '../engine/KelvistaModel'

interface Snapshot {
  effectId: string
  revisionNumber: number
  /** What the last save holds of the plug-in; empty while it wasn't healthy, for then it can't tell. */
  savedState: string
  lastHealthyState: string
}

export interface PluginProject {
  readonly audioModel: KelvistaModel
  doCallbacks(updateRenderingData: boolean): void
  updateTimeStamp(updateRenderingData: boolean): void
}

/**
 * Plug-ins change in windows of their own, where no edit of the project tells of it. This compares them with what they
 * were at the last save.
 */
export class PluginStates {
  private readonly project: PluginProject
  /** By place in the chain. */
  private snapshots: (Snapshot | undefined)[] = []

  constructor(project: PluginProject) {
    this.project = project
  }

  registerVSTStateChangedCallbacks(): void {
    this.project.audioModel.setVstStateCallback((index, state) => {
      try {
        this.handleStateChange(index, state)
      } catch (error) {
        console.error(`Error handling VST state callback for effect index ${index}:`, error)
      }
    })
  }

  /** Once the plug-ins run. */
  notifyPreviewIsReady(): void {
    this.updateEffectsVST3MemoryStringCache()
  }

  /** Takes the plug-ins as they are now for saved. */
  updateEffectsVST3MemoryStringCache(): void {
    const { audioModel } = this.project
    this.snapshots = audioModel.getEffects().map((effectId, index) => {
      if (!isVSTEffect(effectId)) return undefined
      const state = audioModel.getVstCurrentState(index)
      const savedState = isVSTActiveAndHealthy(state) ? audioModel.getVST3MemoryString(index) : ''
      const lastHealthyState = savedState || this.getLastHealthyState(index)
      return { effectId, revisionNumber: state.revisionNumber, savedState, lastHealthyState }
    })
  }

  /** Whether a plug-in was changed since. */
  isDirty(): boolean {
    const { audioModel } = this.project
    return audioModel.getEffects().some((effectId, index) => {
      const snapshot = this.findSnapshot(index, effectId)
      if (!snapshot) return false
      const { savedState, revisionNumber } = snapshot
      return (
        revisionNumber !== audioModel.getVstCurrentState(index).revisionNumber ||
        (savedState !== '' && savedState !== audioModel.getVST3MemoryString(index))
      )
    })
  }

  /** Empty when the plug-in at that place was never seen healthy. */
  getLastHealthyState(index: number): string {
    const effectId = this.project.audioModel.getEffects()[index]
    return this.findSnapshot(index, effectId)?.lastHealthyState ?? ''
  }

  /** Before the chain does the same, so that each snapshot stays with its plug-in. */
  reorder(fromIndex: number, toIndex: number): void {
    const snapshots = this.project.audioModel.getEffects().map((_, index) => this.snapshots[index])
    this.snapshots = snapshots.toSpliced(fromIndex, 1).toSpliced(toIndex, 0, snapshots[fromIndex])
  }

  remove(index: number): void {
    this.snapshots = this.snapshots.toSpliced(index, 1)
  }

  /** Undo can bring other effects to a place: one plug-in's state means nothing to another. */
  private findSnapshot(index: number, effectId: string): Snapshot | undefined {
    const snapshot = this.snapshots[index]
    return snapshot?.effectId === effectId ? snapshot : undefined
  }

  private handleStateChange(index: number, state: PluginState): void {
    const { project } = this
    const effectId = project.audioModel.getEffects()[index]
    if (effectId === undefined) {
      console.warn(`[issueHandler] Invalid effect index: ${index}, ignoring`)
      return
    }
    if (state.observedStatus === ObservedStatus.OfflineCrashed) {
      const vstName = effectId.replace(vstPrefix, '')
      sendEvent({ name: 'vst effect crashed', properties: { vstName, issueType: 'crash' } })
    }
    const snapshot = this.findSnapshot(index, effectId)
    // Also with the news of a crash: this is what it ran with, and a reload must not go back to the last save.
    if (snapshot) snapshot.lastHealthyState = project.audioModel.getVST3MemoryString(index)
    // One that was added since the last save has no snapshot, and its changes belong in the next backup too.
    if ((snapshot?.revisionNumber ?? 0) !== state.revisionNumber) project.updateTimeStamp(true)
    else project.doCallbacks(true)
  }
}
