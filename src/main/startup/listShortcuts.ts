import { mainCommands } from '../../renderer/foundation/commands/commandTable'
import { formatHotKey } from '../../renderer/foundation/commands/hotkeys'
import type { Shortcut } from '../../services/help/shortcuts'

/** For the help page, which the services show: the command table is the page's. */
export const listShortcuts = (): Shortcut[] =>
  Object.values(mainCommands).flatMap(({ cmd, keys, main, context, tooltip }) =>
    keys
      ? [
          {
            command: cmd,
            label: (main ?? context ?? tooltip)?.replace(/…|\.{3}$/, ''),
            keys: keys.map(formatHotKey),
          },
        ]
      : [],
  )
