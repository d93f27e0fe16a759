/*
 * Wraps `PortalTooltip` with an actor's name and, where there is one, the voice's name.
 */
import { PortalTooltip, type PortalTooltipProps } from '../../../chrome/controls/PortalTooltip'
import { strings } from '../../../resources/strings'
import styles from './listParts.module.css'

export const tooltipDelayMs = 500

interface ActorTooltipProps extends Omit<PortalTooltipProps, 'content' | 'delayMs'> {
  actorName: string
  voiceName: string
}

/**
 * The remaining props go to `PortalTooltip` as they are; content and delay are left out of the
 * props type because they are set here.
 */
export function ActorTooltip({ actorName, voiceName, ...tooltip }: ActorTooltipProps) {
  // An empty `voiceName` leaves out the whole second row, label included.
  const content = (
    <div className={styles.actorTooltip}>
      <div>
        <span>{strings.create.actorTooltipLabel}</span> {actorName}
      </div>
      {voiceName && (
        <div>
          <span>{strings.create.voiceTooltipLabel}</span> {voiceName}
        </div>
      )}
    </div>
  )
  return <PortalTooltip {...tooltip} content={content} delayMs={tooltipDelayMs} />
}
