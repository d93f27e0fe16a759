export const STATES_PER_PHONE = 3

/** Where a phone stands in its word, as the model numbers it. */
export const positions = { inside: 0, first: 1, last: 2, alone: 3 } as const
export type Position = (typeof positions)[keyof typeof positions]

const HEADER_NUMBERS = 10
const TREE_NODE_BYTES = 8
const ENTRY_BYTES = 12

/**
 * The model's definition: its phones, and the senones of each between two others. A senone is what one of a phone's
 * three states sounds like.
 */
export class PhoneTable {
  readonly names: string[] = []
  readonly senoneCount: number
  private readonly file: Buffer
  private readonly entriesStart: number
  private readonly sequencesStart: number
  /** By position, phone and neighbours; 0 where the model has never heard them together. */
  private readonly entries: Int32Array

  constructor(file: Buffer) {
    if (file.toString('latin1', 0, 4) !== 'BMDF') throw new Error('The definition is of another format.')
    this.file = file
    const headerStart = 12 + file.readInt32LE(8)
    const header = (index: number) => file.readInt32LE(headerStart + 4 * index)
    const [phoneCount, entryCount, treeNodeCount] = [header(0), header(1), header(8)]
    this.senoneCount = header(4)

    let position = headerStart + 4 * HEADER_NUMBERS
    while (this.names.length < phoneCount) {
      const end = file.indexOf(0, position)
      this.names.push(file.toString('latin1', position, end))
      position = end + 1
    }
    this.entriesStart = 4 * Math.ceil(position / 4) + treeNodeCount * TREE_NODE_BYTES
    this.sequencesStart = this.entriesStart + entryCount * ENTRY_BYTES + 4

    // The first entries are the phones without regard to their neighbours.
    this.entries = new Int32Array(4 * phoneCount ** 3)
    for (let entry = phoneCount; entry < entryCount; entry++) {
      const at = this.entriesStart + entry * ENTRY_BYTES + 8
      this.entries[this.keyOf(file[at], file[at + 1], file[at + 2], file[at + 3])] = entry
    }
  }

  numberOf(name: string): number {
    const phone = this.names.indexOf(name)
    if (phone < 0) throw new Error(`The model has no phone "${name}".`)
    return phone
  }

  senonesOf(phone: number, place?: { left: number; right: number; position: Position }): number[] {
    const heard =
      place &&
      [place.position, ...Object.values(positions)]
        .map(position => this.entries[this.keyOf(position, phone, place.left, place.right)])
        .find(Boolean)
    const sequence = this.file.readInt32LE(this.entriesStart + (heard ?? phone) * ENTRY_BYTES)
    return Array.from({ length: STATES_PER_PHONE }, (_, state) =>
      this.file.readUInt16LE(this.sequencesStart + 2 * (sequence * STATES_PER_PHONE + state)),
    )
  }

  private keyOf(position: number, phone: number, left: number, right: number): number {
    const count = this.names.length
    return ((position * count + phone) * count + left) * count + right
  }
}
