import { randomBytes } from 'node:crypto'
import {
  type Deployment,
  getConnectionSources,
  getPictureSources,
} from '../../renderer/foundation/cloud/deployment'
import type { PageRequest } from '../../shell/Shell'

/** New for every page load; styles that a page writes at run time carry it. */
export const createCspNonce = () => randomBytes(16).toString('base64')

const pagesOfTheirOwn = /\.html$/

/**
 * The headers that isolate our pages and limit what they load. "credentialless" isolates as "require-corp" does, and
 * pictures from other servers still show.
 */
export function createResponsePolicy(nonce: string, deployment: Deployment, isDevelopmentBuild: boolean) {
  const contentPolicy = [
    "base-uri 'self'",
    "script-src 'self'",
    `img-src 'self' data: https: ${getPictureSources(deployment, isDevelopmentBuild).join(' ')}`,
    `connect-src 'self' ${getConnectionSources(deployment, isDevelopmentBuild).join(' ')}`,
    `style-src 'self' 'nonce-${nonce}'`,
    "font-src 'self' data:",
    "object-src 'none'",
    "worker-src 'self'",
  ].join('; ')

  return ({ path }: PageRequest): Record<string, string> => {
    if (pagesOfTheirOwn.test(path)) {
      return {
        'cross-origin-opener-policy': 'same-origin',
        'cross-origin-embedder-policy': 'credentialless',
        'content-security-policy': contentPolicy,
      }
    }
    return {
      'cross-origin-resource-policy': 'cross-origin',
      // A worker's script without it can't be started by an isolated page.
      ...(path.endsWith('.js') ? { 'cross-origin-embedder-policy': 'credentialless' } : {}),
    }
  }
}
