import type { EditTime, EditUnits, Seconds } from '../../../engine/times'

/**
 * One instant of the timeline, in seconds and in whole edit units at once, so that each operation compares in the
 * unit it needs. A value made from seconds keeps exactly those seconds; the two forms may differ by a rounding.
 */
export class VerboloTime {
  readonly userTime: Seconds
  readonly editTime: EditTime
  /** Edit units a second. */
  readonly editRate: number

  constructor(userTime: Seconds, editTime: EditTime, editRate: number) {
    this.userTime = userTime
    this.editTime = editTime
    this.editRate = editRate
  }

  static fromUserTime(seconds: Seconds, editRate: number): VerboloTime {
    return new VerboloTime(seconds, VerboloTime.getEditTimeFromUserTime(seconds, editRate), editRate)
  }

  static fromEditTime(editTime: EditTime, editRate: number): VerboloTime {
    return new VerboloTime(VerboloTime.getUserTimeFromEditTime(editTime, editRate), editTime, editRate)
  }

  static getEditTimeFromUserTime(seconds: Seconds, editRate: number): EditUnits {
    return Math.round(seconds * editRate)
  }

  static getUserTimeFromEditTime(editTime: EditUnits, editRate: number): Seconds {
    return editTime / editRate
  }
}
