/*
 * Puts the dark panel into the common modal frame and deals the props out between the two. The
 * title goes both ways: as a node to the panel, which displays it, and as a plain string to the
 * frame. Keys, focus and blocking are left to the frame.
 */
import { type ReactNode, useId } from 'react'
import { BasicModalWithBoundary, type BasicModalWithBoundaryProps } from './BasicModalWithBoundary'
import { DarkPanelWithActions, type DarkPanelWithActionsProps } from './DarkPanelWithActions'

type PanelOptions = Pick<
  DarkPanelWithActionsProps,
  'buttons' | 'infoButton' | 'headerItems' | 'headerHeight' | 'subtitle' | 'padBody' | 'isWarning'
>
/**
 * The three omitted props are set here: theme and hidden header are fixed, and the title is
 * declared anew to accept any node.
 */
type FrameOptions = Omit<BasicModalWithBoundaryProps, 'themeName' | 'headerVisible' | 'title'>

interface DarkModalWithBoundaryProps extends PanelOptions, FrameOptions {
  title?: ReactNode
  /** For screen readers, where the title is no text or stands in the header. */
  'aria-label'?: string
}

/** The frame of the dark dialogs. */
export function DarkModalWithBoundary({
  buttons,
  infoButton,
  headerItems,
  headerHeight,
  title,
  subtitle,
  padBody,
  isWarning,
  children,
  'aria-label': name = typeof title === 'string' ? title : '',
  ...frameOptions
}: DarkModalWithBoundaryProps) {
  // Links the frame to the subtitle in the panel. It is passed as the description only if there is
  // a subtitle, since otherwise no element has this id.
  const subtitleId = useId()
  return (
    <BasicModalWithBoundary
      {...frameOptions}
      themeName="dusk"
      headerVisible={false}
      title={name}
      aria-describedby={subtitle ? subtitleId : undefined}
    >
      <DarkPanelWithActions
        buttons={buttons}
        infoButton={infoButton}
        headerItems={headerItems}
        headerHeight={headerHeight}
        title={title}
        subtitle={subtitle}
        subtitleId={subtitleId}
        padBody={padBody}
        isWarning={isWarning}
        panelWidth="100%"
      >
        {children}
      </DarkPanelWithActions>
    </BasicModalWithBoundary>
  )
}
