import { type KeyboardEvent, useEffect, useEffectEvent, useRef, useState } from 'react'
import { useStore } from 'zustand'
import { CloneCreation, type CloneCreationHost } from './CloneCreation'
import { CloneStepBody } from './CloneStepBody'
import { CloneStepFooter, CloneStepHeader } from './cloneStepBars'
import styles from './VoiceCloneCreateView.module.css'

/** Stands in place of the voice list while a voice is cloned. The host's functions are those of its first drawing. */
export function VoiceCloneCreateView(host: CloneCreationHost) {
  const [creation, setCreation] = useState<CloneCreation>()
  const begin = useEffectEvent(() => new CloneCreation(host))
  useEffect(() => {
    const creation = begin()
    setCreation(creation)
    return () => creation.close()
  }, [])
  return creation && <Steps creation={creation} />
}

function Steps({ creation }: { creation: CloneCreation }) {
  const state = useStore(creation.store)
  const view = useRef<HTMLDivElement>(null)
  // The button that led here is gone or disabled, and the keys would go to the page behind.
  // biome-ignore lint/correctness/useExhaustiveDependencies: these change the buttons.
  useEffect(
    () => (view.current?.querySelector<HTMLElement>('[data-next]:enabled') ?? view.current)?.focus(),
    [state.step, state.isBusy],
  )
  return (
    <div ref={view} className={styles.view} tabIndex={-1} onKeyDownCapture={handleKeyDownCapture}>
      <CloneStepHeader creation={creation} state={state} />
      <div className={styles.body}>
        <CloneStepBody creation={creation} state={state} />
      </div>
      <CloneStepFooter creation={creation} state={state} />
    </div>
  )
}

/** Space would play the project, into the recording. */
function handleKeyDownCapture(event: KeyboardEvent): void {
  if (event.key === ' ') event.stopPropagation()
}
