type Owned = (() => void) | { dispose(): void }

/** Keeps what someone has opened, and ends it all with one `dispose`, the last one first. */
export class Owner {
  private owned: Owned[] = []
  private isDisposed = false

  /** Takes a function that ends something, or anything with a `dispose`. After the end it is ended at once. */
  add<Thing extends Owned>(thing: Thing): Thing {
    if (this.isDisposed) end(thing)
    else this.owned.push(thing)
    return thing
  }

  dispose() {
    this.isDisposed = true
    const errors: unknown[] = []
    while (this.owned.length > 0) {
      try {
        end(this.owned.pop()!)
      } catch (error) {
        errors.push(error)
      }
    }
    if (errors.length === 1) throw errors[0]
    if (errors.length > 1) throw new AggregateError(errors, 'Several things could not be disposed of')
  }
}

const end = (thing: Owned) => (typeof thing === 'function' ? thing() : thing.dispose())
