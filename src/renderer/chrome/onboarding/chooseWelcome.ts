/*
 * Picks the modal for this start from the version last seen, the channel and the test mode.
 */
import { app_info_default } from '../../foundation/appInfo'
import { Settings } from '../../foundation/settings/Settings'
import { isE2eTestMode } from '../../foundation/system/environment'
import { getLeadOver } from '../../foundation/values/versions'

/** The modal that greets the user at this start. */
export function chooseWelcome(): 'onboarding' | 'whatsNew' | 'none' {
  const { lastVersionSeen, showWhatsNewOnNonProduction } = Settings
  if (isE2eTestMode()) return 'none'
  // Must come before the comparison, which needs a version to compare with.
  if (!lastVersionSeen) return 'onboarding'
  return shouldShowWhatsNew(lastVersionSeen, showWhatsNewOnNonProduction) ? 'whatsNew' : 'none'
}

/** A patch has nothing to tell. */
export function shouldShowWhatsNew(
  lastVersionSeen: string,
  showOnNonProduction: boolean,
  { version, channel }: { version: string; channel: string } = app_info_default,
): boolean {
  if (channel !== 'production' && !showOnNonProduction) return false
  // Against 2027.10.2, a seen 2027.9.0 is behind by a minor version and counts; 2027.10.1 is
  // behind only by a patch and does not.
  const lead = getLeadOver(version, lastVersionSeen)
  return lead === 'major' || lead === 'minor'
}
