import type { Result } from 'neverthrow'
import type { ScriptSection } from '../../../transcript/sections/ScriptSection'

/** What upgrades use of parts that stand above the project. Each sets its own place when it loads. */
export const upgradePlugIns: {
  /** One for each sentence, as generated speech remembers them. Without it, all speech counts as changed. */
  createSentenceHashesForSection?: (section: ScriptSection) => Result<string[], string>
} = {}
