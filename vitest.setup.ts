import { vi } from 'vitest'

// Its limit can't be configured, and is one second: less than a busy machine may keep a process waiting.
const { waitFor } = vi
vi.waitFor = (check, options) => {
  const given = typeof options === 'number' ? { timeout: options } : options
  return waitFor(check, { timeout: 60_000, interval: 10, ...given })
}

// Tests expect the words of the rough recogniser and the synthetic voices, also where better ones are installed.
process.env.VERBOLO_SPEECH_MODEL = 'none'
process.env.VERBOLO_VOICE_MODEL = 'none'
process.env.VERBOLO_LANGUAGE_MODEL_FILE = 'none'
