import type { KelvistaSyncOptions } from '../../export/kelvista/options/KelvistaSyncOptions'
import type { KelvistaImportData } from '../../export/kelvista/readVerboloUrl'
import type { CommandHandlers } from '../../foundation/commands/commandBus'
import type { ProjectEditor } from '../ProjectEditor'

export function createKelvistaCommands({ kelvista }: ProjectEditor): CommandHandlers {
  return {
    exportToKelvista: (_event, options: KelvistaSyncOptions) => kelvista.exportToKelvista(options),
    importFromKelvista: (_event, media: KelvistaImportData) => kelvista.importFromKelvista(media),
    terminateKelvistaSyncSession: () => kelvista.terminateKelvistaSyncSession(),
  }
}
