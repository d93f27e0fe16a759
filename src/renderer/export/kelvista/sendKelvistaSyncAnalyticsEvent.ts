import { verbolo_analytics_default } from '../../foundation/cloud/verboloAnalytics'
import type { VerboloProject } from '../../model/project/VerboloProject'
import { describeExport } from '../describeExport'

export function sendKelvistaSyncAnalyticsEvent(project: VerboloProject, action: 'export' | 'sync'): void {
  verbolo_analytics_default.mediaExported(describeExport(project, 'kelvista', action))
}
