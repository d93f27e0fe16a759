import { setTimeout } from 'node:timers/promises'
import type { Exporter } from '../Fenra'

/** Waits until the export is over. Gives the reason of its failure, or an empty text. */
export async function whenExported(exporter: Exporter): Promise<string> {
  while (exporter.getProgress() < 100 && !exporter.getErrorMessage()) await setTimeout(5)
  return exporter.getErrorMessage()
}
