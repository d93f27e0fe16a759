/** A part of a parsed file that knows its place in it, so that damage is reported with where it is. */
export class JsonValue {
  private readonly value: unknown
  private readonly place: string

  constructor(value: unknown, place: string) {
    this.value = value
    this.place = place
  }

  get isMissing(): boolean {
    return this.value === undefined || this.value === null
  }

  at(key: string | number): JsonValue {
    const place = typeof key === 'number' ? `${this.place}[${key}]` : `${this.place}.${key}`
    const isHolder = typeof this.value === 'object' && this.value !== null
    return new JsonValue(isHolder ? (this.value as Record<string | number, unknown>)[key] : undefined, place)
  }

  items(): JsonValue[] {
    if (!Array.isArray(this.value)) throw this.damage('a list')
    return this.value.map((_, index) => this.at(index))
  }

  texts(): ReadonlyMap<string, string> {
    return this.record(value => value.text())
  }

  record<T>(read: (value: JsonValue) => T): ReadonlyMap<string, T> {
    if (typeof this.value !== 'object' || this.value === null || Array.isArray(this.value)) {
      throw this.damage('a record')
    }
    return new Map(Object.keys(this.value).map(key => [key, read(this.at(key))]))
  }

  text(): string {
    if (typeof this.value !== 'string') throw this.damage('a text')
    return this.value
  }

  flag(): boolean {
    if (typeof this.value !== 'boolean') throw this.damage('true or false')
    return this.value
  }

  /** At least `lowest`. */
  number(lowest = 0): number {
    if (typeof this.value !== 'number' || !(this.value >= lowest))
      throw this.damage(`a number from ${lowest} on`)
    return this.value
  }

  time(lowest = 0): number {
    if (!Number.isSafeInteger(this.value)) throw this.damage('a time')
    return this.number(lowest)
  }

  damage(expected: string): Error {
    return new Error(`The project file is damaged: ${this.place} should be ${expected}.`)
  }
}
