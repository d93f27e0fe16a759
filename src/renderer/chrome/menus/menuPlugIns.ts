import type { MenuItemTemplate } from './menuItems'

/**
 * What other parts of the application add to the menus. Each sets its own place when it loads; until then the menus
 * do without it.
 */
export const menuPlugIns: {
  /** Shown while the feature switch `enableDebugMode` is on. */
  createDebugMenu?: () => MenuItemTemplate
} = {}
