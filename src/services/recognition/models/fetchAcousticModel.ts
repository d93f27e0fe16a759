import { join } from 'node:path'
import type { ModelFiles } from '../../../engine/alignment/model/ModelFiles'
import type { ShowProgress } from '../../models/Download'
import { downloadFolder } from '../../models/downloadFolder'
import { acousticModelLayout } from '../../models/installedModels'

const REPOSITORY = 'https://raw.githubusercontent.com/cmusphinx/pocketsphinx/v5.0.4/model/en-us/'

const sha256Sums: ModelFiles = {
  definition: '2360f9a86889c1cfee8bd618a0269387911e5fb2920a594f506b18b8c79683b0',
  means: '832019e32cac12eb318964f96f469034acb12d0348eeddc3831831a100cb4dd4',
  variances: 'b00d696f85e96834fc10f8e5f06428d8c4db6bffdbe5845b6f69bf6efbc48fa5',
  mixtureWeights: '8c9564c0d5bef69ca9d9bf1014abe162f071644cf02cf1fa8a483c3dc165a7a8',
  transitions: 'c1f7f28ea43177be734be1f88bd7f1b9a853d0e660f8599c67c6eaeca8bb539a',
  dictionary: 'cb01cf8b6a47f5a97ed46b01e96ea8a924d07d1abfd770f787836013df8537da',
}

/** The aligner's model, for a system that has no package of it. */
export function fetchAcousticModel(folder: string, showProgress: ShowProgress, source = REPOSITORY) {
  return downloadFolder(folder, showProgress, async (download, unfinished) => {
    for (const content of Object.keys(acousticModelLayout) as (keyof ModelFiles)[]) {
      const file = acousticModelLayout[content]
      await download.save(source + file, join(unfinished, file), sha256Sums[content])
    }
  })
}
