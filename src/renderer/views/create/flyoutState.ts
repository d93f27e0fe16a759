import { sendLocalCommand } from '../../foundation/commands/commandBus'
import type { SectionGeometry } from '../../model/transcript/lines/SectionGeometry'
import type { CreateFlyoutTabId } from '../../stores/useUiOptionsStore'
import { setCreateFlyoutOpenIndex } from '../../stores/useWindowDimensions'

/** The scene that the flyout is open for, and its neighbours. */
export interface FlyoutScenes {
  section: SectionGeometry
  previousSection?: SectionGeometry
  nextSection?: SectionGeometry
}

/** "empty" while a panel has nothing to offer, such as without a connection; null for the tab's own background. */
export type FlyoutPanelBackgroundType = 'empty' | null

/** What every panel of the flyout is given. */
export interface FlyoutPanelProps extends FlyoutScenes {
  closeFlyout: () => void
  setBackgroundType: (type: FlyoutPanelBackgroundType) => void
}

export const closeFlyout = () => setCreateFlyoutOpenIndex(-1)

export const showFlyoutTab = (id: CreateFlyoutTabId) =>
  sendLocalCommand('updateCreateFlyoutPanelActiveTabId', id)
