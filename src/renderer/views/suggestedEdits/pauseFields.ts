/** Which pauses are shortened, and to what: seconds, as they were typed. */
type PauseFields = Record<'upperBound' | 'pauseDuration', string>

/** Pauses can't be shortened to more than the shortest of them, so one field pushes the other along. */
export function changePauseField(fields: PauseFields, name: keyof PauseFields, typed: string): PauseFields {
  const text = typed.replace(/^-/, '')
  const changed = { ...fields, [name]: text }
  const seconds = readPauseFields(changed)
  return seconds && seconds.pauseDuration > seconds.upperBound
    ? { upperBound: text, pauseDuration: text }
    : changed
}

/** Null while one is missing. */
export function readPauseFields(fields: PauseFields): Record<keyof PauseFields, number> | null {
  const upperBound = Number.parseFloat(fields.upperBound)
  const pauseDuration = Number.parseFloat(fields.pauseDuration)
  return Number.isFinite(upperBound + pauseDuration) ? { upperBound, pauseDuration } : null
}
