export interface CliProgress {
  type: 'aligner-download' | 'app-update' | 'loading'
  percent: number | null
  message?: string
}

/** One line that tells how far a long operation is, in steps of ten so that a log doesn't fill up. */
export function formatCliProgress({ type, percent, message }: CliProgress): string {
  const label = labels[type] || cleanMessage(message) || 'Working'
  if (percent === null || !Number.isFinite(percent)) return `${label}...`
  return `${label}: ${Math.floor(Math.min(Math.max(percent, 0), 100) / 10) * 10}%`
}

const labels: Record<CliProgress['type'], string> = {
  'aligner-download': 'Downloading Alignment Engine',
  'app-update': 'Updating Verbolo',
  loading: '',
}

function cleanMessage(message = ''): string {
  return message
    .replace(/[\r\n]+/g, ' ')
    .replace(/\.{3,}$/, '')
    .trim()
}
