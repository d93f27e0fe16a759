/**
 * One instant of the timeline, in seconds and in whole edit units at once, so that each operation compares in the
 * unit it needs. A value made from seconds keeps exactly those seconds; the two forms may differ by a rounding.
 */
export class VerboloTime {
  /** Seconds. */
  readonly userTime: number
  /** Whole edit units. */
  readonly editTime: number
  /** Edit units a second. */
  readonly editRate: number

  constructor(userTime: number, editTime: number, editRate: number) {
    this.userTime = userTime
    this.editTime = editTime
    this.editRate = editRate
  }

  static fromUserTime(seconds: number, editRate: number): VerboloTime {
    return new VerboloTime(seconds, VerboloTime.getEditTimeFromUserTime(seconds, editRate), editRate)
  }

  static fromEditTime(editTime: number, editRate: number): VerboloTime {
    return new VerboloTime(VerboloTime.getUserTimeFromEditTime(editTime, editRate), editTime, editRate)
  }

  static getEditTimeFromUserTime(seconds: number, editRate: number): number {
    return Math.round(seconds * editRate)
  }

  static getUserTimeFromEditTime(editTime: number, editRate: number): number {
    return editTime / editRate
  }
}
