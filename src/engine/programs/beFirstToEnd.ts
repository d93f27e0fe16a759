import { writeFileSync } from 'node:fs'

/**
 * When memory runs out, Linux ends a page of a browser before any other program, and ours holds the open project. This
 * process, or the one that was just started, can be replaced.
 */
export function beFirstToEnd(processId: number | 'self' = 'self') {
  try {
    if (process.platform === 'linux') writeFileSync(`/proc/${processId}/oom_score_adj`, '1000')
  } catch {}
}
