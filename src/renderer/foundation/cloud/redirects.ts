/*
 * Builds the address of a redirect page from the base address and language in the settings, and
 * opens it by sending a command. The settings are read at each call, not once at load.
 */
import type { HelpTarget } from '../../../protocols/helpPages'
import { app_info_default } from '../appInfo'
import { sendCommand } from '../commands/commandBus'
import { Settings } from '../settings/Settings'

/** The maker's page for a target such as "ProductHelp" or "TechnicalSupport". */
export function buildRedirect(target: HelpTarget): string {
  const { norvaneBaseUrl, language } = Settings
  const product = `product=${app_info_default.name}&lang=${language.redirectCode}&ver=2020.0.0&os=na`
  return `${norvaneBaseUrl}/redirect.asp?target=${target}&${product}`
}

export const openRedirect = (target: HelpTarget) => sendCommand('openExternal', buildRedirect(target))
