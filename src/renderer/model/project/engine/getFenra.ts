import type { Fenra } from '../../../../engine/Fenra'
import { getPageShim } from '../../../foundation/system/nodeShim'

declare module '../../../foundation/system/nodeShim' {
  interface PageShim {
    readonly fenra?: Fenra
  }
}

let installed: Fenra | undefined

/** The media engine. The bridge brings it to the page; elsewhere someone has to install one. */
export function getFenra(): Fenra {
  const fenra = installed ?? getPageShim()?.fenra
  if (!fenra) throw new Error('The media engine is missing')
  return fenra
}

/** Takes precedence over the page's own. The returned function takes it away again. */
export function installFenra(fenra: Fenra): () => void {
  installed = fenra
  return () => {
    if (installed === fenra) installed = undefined
  }
}
