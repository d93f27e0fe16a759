/** Each with its full stop, if it has one, and what is said for it. */
export type Readings = Readonly<Record<string, string>>

/**
 * What a language writes shorter than it says. Each short form stands in the group that tells what follows it, or in
 * several, with what it means there. Blanks in one don't count: "z. B." is "z.B." A small first letter means both.
 */
export interface ShortForms {
  /** A name follows: "Dr." */
  readonly titles: Readings
  /** Anything but a new sentence follows: "z.B." */
  readonly goingOn: Readings
  /** It goes on with a name, and with no other capital: "the U.S. Senate" */
  readonly beforeNames: Readings
  /** It goes on with a number: "Nr. 5" */
  readonly beforeNumbers: Readings
  /** Behind these, a capital begins a sentence: "etc." */
  readonly ending: Readings
  /** Elsewhere, these are words or initials. */
  readonly onlyBeforeNames: Readings
  /** The same beside a number: "S. 5", "5 Jan." */
  readonly onlyBesideNumbers: Readings
  /** What stands behind a number, also without a full stop. */
  readonly units: Readonly<Record<string, Noun>>
}

export interface Noun {
  readonly one: string
  readonly many: string
  readonly isFeminine?: boolean
}

export const noun = (one: string, many = one): Noun => ({ one, many })
export const feminine = (one: string, many = one): Noun => ({ one, many, isFeminine: true })
