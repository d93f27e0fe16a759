import type { CommandHandlers } from '../../foundation/commands/commandBus'
import type { ProjectEditor } from '../ProjectEditor'

export function createKelvistaCommands({ kelvista }: ProjectEditor): CommandHandlers {
  return {
    exportToKelvista: (_event, options) => kelvista.exportToKelvista(options),
    importFromKelvista: (_event, media) => kelvista.importFromKelvista(media),
    terminateKelvistaSyncSession: () => kelvista.terminateKelvistaSyncSession(),
  }
}
